export const EMAIL_RE = /^[^\s@]+@[^\s@]+\.[^\s@]+$/u;
export const MIN_PASSWORD_LENGTH = 12;
/** The digits of a mailed code, an authenticator code and the PIN. */
export const CODE_LENGTH = 6;

export const isEmail = (text: string): boolean => EMAIL_RE.test(text.trim());
