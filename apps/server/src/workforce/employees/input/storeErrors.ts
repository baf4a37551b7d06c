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

interface FieldError {
  kind?: string;
  properties?: { maxlength?: number };
}

/** A refusal for each field that a cast or validation error names; null for other errors. */
export function fieldsInvalid(error: unknown): Refused[] | null {
  if (!isCastError(error) && !isValidationError(error)) return null;
  const { path, errors = {} } = error as { path?: string; errors?: Record<string, FieldError> };
  if (path !== undefined) return [invalidField(path)];
  return Object.entries(errors).map(([field, { kind, properties }]) => {
    const limit = properties?.maxlength;
    if (kind !== "maxlength" || limit === undefined) return invalidField(field);
    const tr = `En fazla ${limit} karakter olabilir.`;
    const en = `Use at most ${limit} characters.`;
    return refused(400, { code: "TEXT_TOO_LONG", field, tr, en });
  });
}

/** The first of them. */
export const fieldInvalid = (error: unknown): Refused | null => fieldsInvalid(error)?.[0] ?? null;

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
