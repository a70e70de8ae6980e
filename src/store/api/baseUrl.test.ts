/*
 * Checks which server addresses are accepted, by build variant and by the exact form of the URL.
 */
import { expect, it } from "vitest";
import {
  getDarvoApiBaseUrlFromEnv,
  InsecureDarvoApiBaseUrlError,
  MissingDarvoApiBaseUrlError,
} from "./baseUrl.ts";

it("uses the fallback address only when the main one is not set at all", () => {
  const fallbackApiBaseUrl = " https://api.test// ";
  expect(getDarvoApiBaseUrlFromEnv({ fallbackApiBaseUrl, buildVariant: "production" })).toBe(
    "https://api.test",
  );
  expect(() => getDarvoApiBaseUrlFromEnv({ apiBaseUrl: "", fallbackApiBaseUrl })).toThrow(
    MissingDarvoApiBaseUrlError,
  );
});

// The padded runtime variant is trimmed and wins over the build's "qa", so the same address is
// refused.
it.each(["http://localhost", "http://192.168.1.20:3000", "http://10.0.0.5/api", "http://172.31.0.1"])(
  "accepts %s outside production only",
  (apiBaseUrl) => {
    expect(getDarvoApiBaseUrlFromEnv({ apiBaseUrl, buildVariant: "qa" })).toBe(apiBaseUrl);
    expect(() =>
      getDarvoApiBaseUrlFromEnv({ apiBaseUrl, buildVariant: "qa", runtimeVariant: " production " }),
    ).toThrow(`La URL del servidor debe ser HTTPS en produccion. Recibida: ${apiBaseUrl}`);
  },
);

// No variant is given, so private HTTP is allowed here and each address fails on its form: an
// upper-case scheme, 172.32 just past the private range, and real hosts hidden behind a
// private-looking start.
it.each([
  "HTTPS://api.test",
  "http://172.32.0.1",
  "http://192.168.1.20.api.test",
  "http://localhost:80@api.test",
])("always refuses %s", (apiBaseUrl) => {
  expect(() => getDarvoApiBaseUrlFromEnv({ apiBaseUrl })).toThrow(InsecureDarvoApiBaseUrlError);
});
