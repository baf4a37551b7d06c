/** Turns database errors into refusals, for input that passed all the rules. */
import { isCastError, isValidationError } from "../../../platform/requests/answers.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { type Refused, refused } from "../../../platform/requests/refused.ts";

/** A value that the field can't hold. */
export function invalidField(field: string): Refused {
  return refused(400, {
    code: "EMPLOYEE_FIELD_INVALID",
    field,
    tr: `Geçersiz değer: ${field}`,
    en: `Invalid value: ${field}`,
  });
}

function failingField(error: unknown): string {
  const { path, errors = {} } = error as { path?: string; errors?: Record<string, unknown> };
  return path ?? Object.keys(errors)[0] ?? "";
}

/** The limit of the field that is too long; undefined if another rule has failed. */
function brokenLimit(error: unknown, field: string): number | undefined {
  const { errors = {} } = error as { errors?: Record<string, unknown> };
  const { kind, properties } = (errors[field] ?? {}) as {
    kind?: string;
    properties?: { maxlength?: number };
  };
  return kind === "maxlength" ? properties?.maxlength : undefined;
}

/** The refusal for a cast or validation error; null for other errors. */
export function fieldInvalid(error: unknown): Refused | null {
  if (!isCastError(error) && !isValidationError(error)) return null;
  const field = failingField(error);
  const limit = brokenLimit(error, field);
  if (limit === undefined) return invalidField(field);
  const tr = `En fazla ${limit} karakter olabilir.`;
  return refused(400, { code: "TEXT_TOO_LONG", field, tr, en: `Use at most ${limit} characters.` });
}

/** Doesn't disclose who has the address. */
export const EMAIL_IN_USE: Refused = refused(409, {
  code: "EMAIL_IN_USE",
  field: "email",
  tr: "Bu e-posta adresi başka bir kayıtta kullanılıyor. E-postayı boş bırakabilirsiniz.",
  en: "This email address is already used by another record. You can leave the email empty.",
});

export function emailTaken(error: unknown): Refused | null {
  const { keyPattern } = error as { keyPattern?: object };
  return isDuplicateKey(error) && Object.hasOwn(keyPattern ?? {}, "email") ? EMAIL_IN_USE : null;
}
