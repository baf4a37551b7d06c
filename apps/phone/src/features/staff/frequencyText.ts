import { isTextKey, type Translator } from "../../i18n/translate";

/** "Monthly" for HMRC's code "M1". An unknown code is shown as it is. */
export function frequencyText(code: string | null | undefined, t: Translator): string {
  const key = `staff.freq${code}`;
  return isTextKey(key) ? t(key) : (code ?? "");
}
