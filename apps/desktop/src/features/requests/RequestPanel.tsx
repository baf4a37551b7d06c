import type { requestsApi } from "@quorvex/contracts/api/requests";
import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import { BadDraftError } from "@quorvex/rules/phone/employeeDraft";
import { canTransition, isOpenStatus, isStaffChange } from "@quorvex/rules/phone/mobilePolicy";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useState } from "react";
import { useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import type { InputOf } from "../../shared/api/service.ts";
import { requestsAPI } from "../../shared/api/services/phone.ts";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { realtime } from "../../shared/realtime/realtime.ts";
import { afterEachBurst } from "../../shared/realtime/useLive.ts";
import { applyContextOf } from "./applyRequest.ts";
import { CloseRequestDialog, type ClosingStatus } from "./CloseRequestDialog.tsx";
import { Conversation } from "./Conversation.tsx";
import { RequestContent } from "./RequestContent.tsx";
import { RequestStatusBadge } from "./RequestStatusBadge.tsx";
import { texts } from "./texts.ts";
import type { Directory } from "./useDirectory.ts";

const DESKTOP_MOVES = ["in_progress", "waiting_client", "resolved", "rejected"] as const;
const NOBODY = "none";

type Change = InputOf<typeof requestsApi.update>;
type Props = { requestId: string; directory: Directory; onChanged: () => void };

/** Give it the request's id as `key`, so that a typed reply never follows to another request. */
export function RequestPanel({ requestId, directory, onChanged }: Props) {
  const t = useT(texts);
  const loaded = useLoad(async () => (await requestsAPI.get(requestId)).data.request, [requestId]);
  const { data: request, reload } = loaded;
  const [closing, setClosing] = useState<ClosingStatus>();
  useEffect(() => afterEachBurst(reload, (trigger) => realtime.onNotification(trigger)), [reload]);

  const write = useAction(
    async (send: () => Promise<unknown>, failedText: string) => {
      try {
        await send();
      } catch (error) {
        toast.error(serverErrorText(error, t, failedText));
        throw error;
      }
      reload();
      onChanged();
    },
    { onError: "inline" },
  );
  const change = (body: Change) =>
    write.attempt(() => requestsAPI.update(requestId, body), t("requests.panel.actionFailed"));
  const reply = (body: InputOf<typeof requestsApi.reply>) =>
    write.attempt(() => requestsAPI.reply(requestId, body), t("requests.panel.replyFailed"));

  return (
    <Card
      title={request && (request.subject ?? t(`requests.kind.${request.kind}`))}
      description={
        request &&
        [
          request.ref,
          request.employeeName !== request.subject && request.employeeName,
          request.companyName,
          t(`requests.source.${request.source}`),
          formatDateTime(request.createdAt),
        ]
          .filter(Boolean)
          .join(" · ")
      }
      actions={request && <RequestStatusBadge status={request.status} />}
    >
      <DataView data={request} error={serverErrorText(loaded.error, t)} onRetry={reload}>
        {(shown) => (
          <>
            {isOpenStatus(shown.status) && (
              <Moves
                request={shown}
                directory={directory}
                busy={write.pending}
                onChange={change}
                onClosing={setClosing}
                onClosedMeanwhile={() => {
                  reload();
                  onChanged();
                }}
              />
            )}
            <RequestContent request={shown} />
            <Conversation thread={shown.thread} busy={write.pending} onReply={reply} />
            {closing && (
              <CloseRequestDialog
                requestRef={shown.ref}
                status={closing}
                onSubmit={(resolution) => change({ status: closing, resolution })}
                onClose={() => setClosing(undefined)}
              />
            )}
          </>
        )}
      </DataView>
    </Card>
  );
}

type MovesProps = {
  request: StaffRequestDetail;
  directory: Directory;
  busy: boolean;
  onChange: (change: Change) => unknown;
  onClosing: (status: ClosingStatus) => void;
  /** The panel may show an older state: it reloads only on a client's notices. */
  onClosedMeanwhile: () => void;
};

function Moves({ request, directory, onChange, onClosing, ...props }: MovesProps) {
  const t = useT(texts);
  const navigate = useNavigate();
  const assignees = [
    { value: NOBODY, label: t("requests.assigned.none") },
    ...directory.assigneesOf(request),
  ];

  const opening = useAction(
    async () => {
      const { request: current } = (await requestsAPI.get(request.id)).data;
      if (isOpenStatus(current.status)) openForm(current);
      else props.onClosedMeanwhile();
    },
    { t },
  );
  const busy = props.busy || opening.pending;

  function openForm(current: StaffRequestDetail) {
    try {
      const context = applyContextOf(current);
      if (context) void navigate(`/employees/${current.companyId}`, { state: { apply: context } });
      else toast.error(t("requests.panel.actionFailed"));
    } catch (error) {
      toast.error(
        t(
          error instanceof BadDraftError
            ? "requests.panel.applyBadDraft"
            : "requests.panel.actionFailed",
        ),
      );
    }
  }

  return (
    <div className="flex flex-wrap items-center gap-2 border-b pb-4">
      {isStaffChange(request.kind) && (
        <Button size="sm" variant="primary" disabled={busy} onClick={opening.attempt}>
          {t("requests.panel.apply")}
        </Button>
      )}
      {DESKTOP_MOVES.filter((status) => canTransition(request.status, status)).map((status) => (
        <Button
          key={status}
          size="sm"
          disabled={busy}
          onClick={() =>
            status === "resolved" || status === "rejected"
              ? onClosing(status)
              : onChange({ status })
          }
        >
          {t(`requests.move.${status}`)}
        </Button>
      ))}
      <CustomSelect
        label={t("requests.panel.assignedTo")}
        hideLabel
        size="sm"
        className="ml-auto w-36"
        options={assignees}
        value={request.assignedTo ?? NOBODY}
        disabled={busy}
        onChange={(id) => void onChange({ assignedTo: id === NOBODY ? null : id })}
      />
    </div>
  );
}
