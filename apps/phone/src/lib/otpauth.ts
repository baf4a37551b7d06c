/** The base32 key of an authenticator address, for typing by hand; null if the address is unusable. */
export function secretFromOtpauth(url: string | null | undefined): string | null {
  const query = /^otpauth:\/\/[^?]*\?(.*)$/isu.exec(url ?? "")?.[1] ?? "";
  const encoded = /(?:^|&)secret=([^&]*)/u.exec(query)?.[1] ?? "";
  try {
    const key = decodeURIComponent(encoded).replace(/\s/gu, "").replace(/=+$/u, "").toUpperCase();
    return /^[A-Z2-7]{16,}$/u.test(key) ? key : null;
  } catch {
    return null;
  }
}

export const groupKey = (key: string): string => key.match(/.{1,4}/gu)?.join(" ") ?? "";
