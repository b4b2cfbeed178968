#include <re2/re2.h>

#include "game/shared/core/SupportLog.h"

namespace {

struct Secret {
  RE2 pattern;
  const char* replacement;  // \1 is the text before the secret, which is kept
};

constexpr bool anyCase = true, exactCase = false;
RE2::Options PatternOptions(bool ignoreCase) {
  RE2::Options options(RE2::Quiet);
  options.set_case_sensitive(!ignoreCase);
  return options;
}

// Applied in this order. They run in linear time, so that no line can block the thread that logs it. An invalid pattern
// throws, so nothing is recorded that might contain secrets.
const std::vector<std::unique_ptr<Secret>>& Secrets() {
  static const auto* secrets = [] {
    auto* all = new std::vector<std::unique_ptr<Secret>>;
    const auto add = [&](bool ignoreCase, const char* pattern, const char* replacement) {
      all->push_back(std::unique_ptr<Secret>(new Secret{{pattern, PatternOptions(ignoreCase)}, replacement}));
      std::string rewriteError;
      if (const RE2& read = all->back()->pattern; !read.ok() || !read.CheckRewriteString(replacement, &rewriteError))
        throw std::logic_error(fmt::format("the pattern {} cannot be used: {}{}", pattern, read.error(), rewriteError));
    };
    // AuthorizationHeader
    add(anyCase, R"re((authorization['"]?\s*[:=]\s*['"]?)(?:(?:bearer|basic|token)\s+)?[^\s'",}]+)re",
        R"(\1[REDACTED])");
    // BearerToken
    add(anyCase, R"re(\b(bearer|basic)\s+[A-Za-z0-9._~+/=-]{6,})re", R"(\1 [REDACTED])");
    // Jwt
    add(exactCase, R"re(\beyJ[\w-]{5,}\.[\w-]{5,}\.[\w-]*)re", "[REDACTED]");
    // UrlSecret
    add(anyCase,
        R"re(([?&](?:x-amz-signature|x-amz-credential|x-amz-security-token|x-goog-signature|x-goog-credential|)re"
        R"re(signature|sig|token|access_token|id_token|refresh_token|key|api_key|apikey|policy|key-pair-id|auth|)re"
        R"re(session)=)[^&\s'"#]+)re",
        R"(\1[REDACTED])");
    // GoogleApiKey
    add(exactCase, R"re(\bAIza[\w-]{30,})re", "[REDACTED]");
    // StripeKey
    add(exactCase, R"re(\b(?:sk|rk|pk)_(?:live|test)_[A-Za-z0-9]{8,})re", "[REDACTED]");
    // FcmToken
    add(exactCase, R"re(\b[\w-]{8,}:APA91[\w-]{20,})re", "[REDACTED]");
    return all;
  }();
  return *secrets;
}

// KeyValue: the first group is the key with everything up to its value, the second is the value. A quoted value may
// contain escaped quotes, and may have been cut off.
const RE2& KeyValue() {
  static const RE2* pattern = new RE2(
      R"re(((?:\\?["'])?\b[\w-]*?(?:authorization|receipt|purchase_?token|transaction_?receipt|receipt_?data|)re"
      R"re(signed_?data|transaction_?id|client_?secret|api_?key|private_?key|signature|)re"
      R"re((?:access|id|refresh|auth|session|bearer|fcm|push|device|api)_?token|token|password|passwd|secret|apikey|)re"
      R"re(x-api-key)(?:\\?["'])?\s*[:=]\s*))re"
      R"re((\[REDACTED\]|\\"(?:[^"\\]|\\\\(?:\\["\\]|[^"\\])|\\[^"\\])*(?:\\"|\z)|\\"[^"]*\\"|)re"
      R"re("(?:[^"\\]|\\(?s:.))*(?:"|\\?\z)|'[^']*(?:'|\z)|[^\s,;&}\]]+))re",
      PatternOptions(anyCase));
  return *pattern;
}

const RE2& LongBase64() {
  static const RE2* pattern = new RE2("([A-Za-z0-9+/]{200,}={0,2})", PatternOptions(exactCase));
  return *pattern;
}

// Replaces each match with what `write` appends to the result.
template <class F>
std::string Rewrite(const std::string& text, const RE2& pattern, F&& write) {
  std::string result;
  size_t from = 0;
  re2::StringPiece found[3];
  while (from < text.size() && pattern.Match(text, from, text.size(), RE2::UNANCHORED, found, 3)) {
    const size_t matchStart = size_t(found[0].data() - text.data());
    result.append(text, from, matchStart - from);
    write(result, found);
    from = matchStart + std::max<size_t>(found[0].size(), 1);
  }
  return result.append(text, std::min(from, text.size()), std::string::npos);
}

}  // namespace

std::string SupportLogRedaction::Redact(std::string text) {
  if (text.empty()) return text;
  for (const auto& secret : Secrets()) RE2::GlobalReplace(&text, secret->pattern, secret->replacement);
  text = Rewrite(text, KeyValue(), [](std::string& result, const re2::StringPiece* found) {
    const std::string_view value(found[2].data(), found[2].size());
    std::string_view quote;
    for (const std::string_view one : {"\\\"", "\"", "'"})
      if (value.starts_with(one)) quote = one;
    result.append(found[1].data(), found[1].size()).append(quote).append("[REDACTED]").append(quote);
  });
  return Rewrite(text, LongBase64(), [](std::string& result, const re2::StringPiece* found) {
    result += fmt::format("[REDACTED] ({} chars)", found[0].size());
  });
}
