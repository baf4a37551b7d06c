/*
 * Words a notification's title by its type, and puts the due date into that of `hmrc_due_soon`.
 */
import type { NotificationItem } from "@quorvex/contracts/api/mobile/notifications";
import { isTextKey, type TextKey, type Translator } from "../i18n/translate";
import { formatDate } from "./format";

export function notificationTitle(
  { type, params }: Pick<NotificationItem, "type" | "params">,
  t: Translator,
): string {
  // False for other types and "" without a usable date, so both go on to the title by type.
  const date = type === "hmrc_due_soon" && formatDate(params?.["due"], { year: undefined });
  if (date) return t("payslips.hmrcDueOn", { date });
  const key = `payslips.notif_${type}` satisfies TextKey;
  return t(isTextKey(key) ? key : "payslips.notif_generic");
}
