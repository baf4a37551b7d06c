/*
 * Draws the password and confirmation inputs, with an optional checkbox for a generated password
 * that hides both. It keeps no state: each edit sends a full copy of the credentials with one
 * field replaced, so the caller must store what onChange gives and pass it back.
 */
import { PASSWORD_MIN_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { PasswordInput } from "@quorvex/ui/TextInput";
import { useT } from "../../shared/i18n/language.tsx";
import { type Credentials, passwordProblem } from "./team.ts";
import { texts } from "./texts.ts";

export function PasswordFields({
  value,
  onChange,
  canGenerate,
}: {
  value: Credentials;
  onChange: (value: Credentials) => void;
  /**
   * Without it there is no checkbox, so the caller must pass generate as false or no inputs appear
   * at all.
   */
  canGenerate?: boolean;
}) {
  const t = useT(texts);
  // No problem is shown until the confirmation has text, so nobody is told about a short password
  // or a mismatch while still typing the first field. Callers check passwordProblem themselves to
  // block submitting.
  const problem = value.confirmPassword ? passwordProblem(value) : null;
  return (
    <>
      {canGenerate && (
        <Checkbox
          label={t("teamPassword.generate")}
          checked={value.generate}
          onChange={(generate) => onChange({ ...value, generate })}
        />
      )}
      {!value.generate && (
        <>
          <PasswordInput
            label={t("teamPassword.password")}
            hint={t("teamPassword.hint", { min: PASSWORD_MIN_LENGTH })}
            autoComplete="new-password"
            value={value.password}
            error={problem === "tooShort" ? t("teamPassword.tooShort") : undefined}
            onChange={(password) => onChange({ ...value, password })}
          />
          <PasswordInput
            label={t("teamPassword.confirm")}
            autoComplete="new-password"
            value={value.confirmPassword}
            error={problem === "mismatch" ? t("teamPassword.mismatch") : undefined}
            onChange={(confirmPassword) => onChange({ ...value, confirmPassword })}
          />
        </>
      )}
    </>
  );
}
