/** Turns database errors into refusals, for input that passed all the rules. */
import { isCastError, isValidationError } from "../../../platform/answers.ts";
import { isDuplicateKey } from "../../../platform/database.ts";
import { type RefusalAnswer, refusedWith } from "../refusalAnswer.ts";

/** A value that the field can't hold. */
export function invalidField(field: string): RefusalAnswer {
  return refusedWith({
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

/** The refusal for a cast or validation error; null for other errors. */
export function fieldInvalid(error: unknown): RefusalAnswer | null {
  return isCastError(error) || isValidationError(error) ? invalidField(failingField(error)) : null;
}

/** The refusal doesn't disclose who has the address. */
export function emailTaken(error: unknown): RefusalAnswer | null {
  const { keyPattern } = error as { keyPattern?: object };
  if (!isDuplicateKey(error) || !Object.hasOwn(keyPattern ?? {}, "email")) return null;
  return refusedWith({
    status: 409,
    code: "EMAIL_IN_USE",
    field: "email",
    tr: "Bu e-posta adresi başka bir kayıtta kullanılıyor. E-postayı boş bırakabilirsiniz.",
    en: "This email address is already used by another record. You can leave the email empty.",
  });
}
