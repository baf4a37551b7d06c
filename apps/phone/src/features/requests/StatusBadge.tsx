/*
 * Turns a request's status into a badge, with tone and label both from `statusLook`.
 */
import { Badge } from "../../components/Badge";
import { useT } from "../../i18n/language";
import { statusLook } from "./requestLook";

export function StatusBadge({ status }: { status: string }) {
  const t = useT();
  const { tone, label } = statusLook(status);
  return <Badge tone={tone} label={t(label)} />;
}
