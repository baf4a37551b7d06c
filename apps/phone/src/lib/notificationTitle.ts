import { isTextKey, type Translator } from "../i18n/translate";

export function notificationTitle(type: string, t: Translator): string {
  const key = `payslips.notif_${type}`;
  return t(isTextKey(key) ? key : "payslips.notif_generic");
}
