import type { NotificationView } from "@quorvex/contracts/api/notifications";
import { Dot } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import type { Tone } from "@quorvex/ui/tone.ts";
import { Check, X } from "lucide-react";
import { useNavigate } from "react-router";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { noticeTarget } from "../../shared/notices/noticeTarget.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import {
  dismissNotification,
  markNotificationRead,
} from "../../shared/state/slices/notifications.ts";
import { itemText, notificationParams } from "./itemText.ts";
import { texts } from "./texts.ts";
import type { DeleteRequestDecision } from "./useDeleteRequestDecision.tsx";

const SEVERITY_TONES: Partial<Record<string, Tone>> = { warning: "warning", critical: "danger" };

interface Props {
  item: NotificationView;
  decision: DeleteRequestDecision;
  /** Called when the row has led to another page. */
  onOpen: () => void;
}

export function NotificationRow({ item, decision, onOpen }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const markRead = useAction(() => dispatch(markNotificationRead(item._id)).unwrap());
  const dismiss = useAction(() => dispatch(dismissNotification(item._id)).unwrap());
  const { title, body, company } = itemText(item, t);
  const employeeId =
    item.code === "employee_delete_request" && notificationParams(item, t)["employeeId"];
  const isDeciding = decision.busyId === employeeId;

  function open(): void {
    if (!item.read) markRead.run();
    const target = noticeTarget(item);
    if (!target) return;
    void navigate(target.path, { state: target.state });
    onOpen();
  }

  return (
    <li className={cn("flex gap-3.5 border-b py-3 pr-3 pl-5", !item.read && "bg-accent-soft/45")}>
      <Dot tone={SEVERITY_TONES[item.severity] ?? "info"} className="mt-1.5" />
      <div className="min-w-0 flex-1">
        <button
          type="button"
          onClick={open}
          className="group block w-full rounded-xs text-left text-sm wrap-break-word"
        >
          <span className="sr-only">
            {t.find(`notifications.severity.${item.severity}`)}{" "}
            {!item.read && t("notifications.drawer.isUnread")}
          </span>
          <span
            className={cn("block group-hover:underline", item.read ? "font-medium" : "font-bold")}
          >
            {title}
          </span>
          {body && <span className="mt-0.5 line-clamp-4 text-muted">{body}</span>}
          <span className="mt-1 block text-xs text-subtle">
            {[company, formatDateTime(item.raisedAt)].filter(Boolean).join(" · ")}
          </span>
        </button>
        {employeeId && (
          <div className="mt-2.5 flex gap-2">
            <Button
              variant="primary"
              size="sm"
              disabled={isDeciding}
              onClick={() => decision.approve(employeeId)}
            >
              {t("notifications.drawer.approve")}
            </Button>
            <Button size="sm" disabled={isDeciding} onClick={() => decision.reject(employeeId)}>
              {t("notifications.drawer.reject")}
            </Button>
          </div>
        )}
      </div>
      <div className="-mt-1 flex w-14 items-start justify-end">
        {!item.read && (
          <IconButton
            label={t("notifications.drawer.markRead")}
            icon={Check}
            size="sm"
            onClick={markRead.attempt}
          />
        )}
        <IconButton
          label={t("notifications.drawer.dismiss")}
          icon={X}
          size="sm"
          onClick={dismiss.attempt}
        />
      </div>
    </li>
  );
}
