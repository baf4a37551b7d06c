import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { ConfirmDialog, useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DataView } from "@quorvex/ui/DataView";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { RefreshCw, Send, Trash2 } from "lucide-react";
import { useState } from "react";
import { formatDate, formatDateTime } from "../../shared/formats/dates.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { isRefusedUnread } from "../fpsMessages/fpsMessages.ts";
import { SubmissionStatusBadge } from "../fpsMessages/SubmissionStatusBadge.tsx";
import { waitToBeSent } from "../fpsMessages/submissionStatus.ts";
import { closedMonth, contentTags, epsErrorText, findingText, listStatus } from "./epsTexts.ts";
import { ruleAdvice } from "./hmrcErrors.ts";
import { texts } from "./texts.ts";
import type { ConfirmKind, EpsController, ListedEps } from "./useEps.ts";

interface Question {
  kind: ConfirmKind;
  eps: ListedEps;
}

type Props = {
  controller: EpsController;
  /** Replaces an EPS whose month HMRC has closed by one for an open month. */
  onMove: (eps: ListedEps, openMonth: number) => unknown;
};

export function EpsList({ controller, onMove }: Props) {
  const t = useT(texts);
  const { list } = controller;
  const [question, setQuestion] = useState<Question>();
  return (
    <Card flush title={t("eps.listTitle")}>
      <DataView
        data={list.data}
        error={epsErrorText(list.error, t)}
        onRetry={list.reload}
        skeleton={<SkeletonRows rows={1} />}
        empty={<p className="px-5 py-4 text-muted">{t("eps.listEmpty")}</p>}
      >
        {(rows) => (
          <ul className="divide-y">
            {rows.map((eps) => (
              <EpsRow
                key={idText(eps._id)}
                eps={eps}
                controller={controller}
                onMove={onMove}
                ask={(kind) => setQuestion({ kind, eps })}
              />
            ))}
          </ul>
        )}
      </DataView>
      {question && (
        <Confirmation
          {...question}
          controller={controller}
          onClose={() => setQuestion(undefined)}
        />
      )}
    </Card>
  );
}

function EpsRow({
  eps,
  controller,
  onMove,
  ask,
}: Props & {
  eps: ListedEps;
  ask: (kind: ConfirmKind) => void;
}) {
  const t = useT(texts);
  const nowMs = useNow();
  const status = listStatus(eps, nowMs);
  const waitsLong = waitToBeSent(eps, nowMs) === "long";
  const { lastError, hmrcErrors = [] } = eps.hmrc;
  const small = { size: "sm", disabled: controller.busy } as const;
  const isUnsent = status === "draft" || status === "rejected" || status === "ready";
  const closed = isUnsent ? closedMonth(eps, ukToday(new Date(nowMs))) : null;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 px-5 py-3">
      <div className="min-w-0 flex-1 basis-64">
        <p className="flex flex-wrap items-center gap-2 font-semibold">
          {t("eps.monthN", { n: eps.taxMonth })}
          {status === "stuck" ? (
            <Badge tone="danger" dot>
              {t("eps.status.stuck")}
            </Badge>
          ) : (
            <SubmissionStatusBadge status={status} />
          )}
          {contentTags(eps.content, t).map((tag) => (
            <Badge key={tag}>{tag}</Badge>
          ))}
        </p>
        <p className="text-sm text-muted">
          {t("eps.createdAt", { when: formatDateTime(eps.createdAt) })}
        </p>
        {closed && <p className="text-sm text-danger">{findingText(closed, t)}</p>}
        {waitsLong && <p className="text-sm text-warning">{t("eps.notSentYet")}</p>}
        {lastError && status !== "accepted" && !(closed && status === "draft") && (
          <div className="text-sm text-danger">
            <p>{findingText({ code: lastError }, t)}</p>
            {lastError === "EPS_HMRC_REJECTED" &&
              hmrcErrors.map(({ number, text }) => (
                <p key={`${number} ${text}`}>
                  {t("eps.hmrcSays")} [{number}] {text}
                  <span className="block font-medium">
                    {ruleAdvice(number, t) ||
                      (isRefusedUnread(hmrcErrors) && t("eps.refusedUnread"))}
                  </span>
                </p>
              ))}
          </div>
        )}
      </div>
      <div className="flex gap-2">
        {closed?.openMonth && (
          <UseMonthButton
            month={closed.openMonth}
            disabled={controller.busy}
            onConfirmed={(month) => onMove(eps, month)}
          />
        )}
        {isUnsent && status !== "ready" && (
          <Button {...small} icon={RefreshCw} onClick={() => controller.recheck(eps)}>
            {t("eps.actions.recheck")}
          </Button>
        )}
        {status === "ready" && !waitsLong && (
          <Button
            {...small}
            variant={closed ? "secondary" : "primary"}
            icon={Send}
            onClick={() => ask("submit")}
          >
            {t("eps.actions.submit")}
          </Button>
        )}
        {status === "stuck" && (
          <Button {...small} onClick={() => ask("stuck")}>
            {t("eps.actions.resend")}
          </Button>
        )}
        {isUnsent && (
          <IconButton
            {...small}
            variant="ghost"
            icon={Trash2}
            label={t("eps.actions.delete")}
            onClick={() => ask("delete")}
          />
        )}
      </div>
    </li>
  );
}

function UseMonthButton({
  month,
  disabled,
  onConfirmed,
}: {
  month: number;
  disabled: boolean;
  onConfirmed: (month: number) => unknown;
}) {
  const t = useT(texts);
  const confirm = useConfirm();
  const label = t("eps.actions.useMonth", { n: month });

  async function ask() {
    const title = t("eps.confirm.useMonth.title", { n: month });
    const message = t("eps.confirm.useMonth.text");
    if (await confirm({ title, message, confirmLabel: label })) await onConfirmed(month);
  }

  return (
    <Button size="sm" variant="primary" disabled={disabled} onClick={ask}>
      {label}
    </Button>
  );
}

function Confirmation({
  kind,
  eps,
  controller,
  onClose,
}: Question & { controller: EpsController; onClose: () => void }) {
  const t = useT(texts);
  const [isTicked, setTicked] = useState(false);
  const { schemeCeased, dateCeased } = eps.content.final ?? {};
  const company = controller.settings.data?.companyName ?? "";
  return (
    <ConfirmDialog
      title={t(`eps.confirm.${kind}.title`, { n: eps.taxMonth })}
      message={
        kind === "submit" && schemeCeased
          ? t("eps.confirm.submit.ceasedText", { company, date: formatDate(dateCeased) })
          : t(`eps.confirm.${kind}.text`)
      }
      confirmLabel={t(`eps.actions.${kind === "stuck" ? "resend" : kind}`)}
      danger={kind === "delete"}
      confirmDisabled={kind === "stuck" && !isTicked}
      onConfirm={() => controller.doConfirm(kind, eps).then(onClose)}
      onClose={onClose}
    >
      {kind === "stuck" && (
        <Checkbox label={t("eps.confirm.notReceived")} checked={isTicked} onChange={setTicked} />
      )}
    </ConfirmDialog>
  );
}
