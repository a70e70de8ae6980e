const EMAIL = /[a-z0-9._%+-]+@[a-z0-9.-]+\.[a-z]{2,}/gi;
const BEARER_TOKEN = /\bBearer\s+[a-z0-9._~+/=-]+/gi;
const TOKEN_PARAMETER = /\b(access_token|refresh_token|token)=[^&\s]+/gi;

/** Takes the e-mail addresses and access tokens out of a text that is about to leave the device. */
export function redactSecrets(text: string): string {
  return text
    .replace(EMAIL, "[email]")
    .replace(BEARER_TOKEN, "Bearer [redacted]")
    .replace(TOKEN_PARAMETER, "$1=[redacted]");
}
