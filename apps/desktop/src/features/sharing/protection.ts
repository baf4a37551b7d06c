import type { Delivery } from "@quorvex/contracts/api/emails";
import type {
  EmployeeMethod,
  LinkProtection,
  ProtectionOptions,
} from "@quorvex/contracts/publicLink";
import { isValidCode, normCode } from "@quorvex/rules/links/answers";

export interface ProtectionChoice {
  /** Which of the employee's details is the password of an attachment. */
  method?: EmployeeMethod;
  /** What opens a company's document. */
  protection?: LinkProtection;
}

export function protectionValid(
  options: ProtectionOptions | null | undefined,
  { method, protection }: ProtectionChoice,
  delivery: Delivery,
): boolean {
  if (!options) return false;
  if (options.mode === "employee") {
    return options.methods.some((listed) => delivery === "link" || listed === method);
  }
  if (!protection || !options.options.includes(protection.type)) return false;
  return protection.type !== "code" || isValidCode(protection.code);
}

/** The first of what the server allows. */
export function defaultChoice(options: ProtectionOptions | undefined): ProtectionChoice {
  if (options?.mode === "employee") return { method: options.methods[0] };
  const type = options?.options[0];
  return type ? { protection: { type } } : {};
}

/** The code as the recipient must know it; "" unless the protection is an access code. */
export function accessCodeOf({ protection }: ProtectionChoice): string {
  return protection?.type === "code" ? normCode(protection.code) : "";
}
