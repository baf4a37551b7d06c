import { TRANSFER_LIMITS, type TodoKey } from "@quorvex/contracts/companyTransfer";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog } from "@quorvex/ui/Dialog";
import { Form, FormActions, FormSection } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { ArrowLeftRight } from "lucide-react";
import { useRef, useState } from "react";
import { companyTransfersAPI as api } from "../../shared/api/services/office.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useLiveReload } from "../../shared/realtime/useLive.ts";
import { AcceptFields, useAcceptance } from "./AcceptFields.tsx";
import { texts } from "./texts.ts";
import { TransferFacts } from "./TransferFacts.tsx";
import {
  announceChange,
  blockersIn,
  canCancel,
  companyLabel,
  declineIsConcern,
  todoRows,
  transferError,
} from "./transfers.ts";
import { useTransferAction } from "./useTransferAction.ts";

type Call = () => Promise<{ data: { transfer: TransferView; revertPending?: boolean } }>;
type Act = (call: Call, successText?: string) => Promise<boolean>;
/** What the user is giving a reason for. */
type Mode = "reject" | "dispute" | "revert" | undefined;

/** Give it `key={id}`, so that nothing of one transfer shows under another. */
export function TransferDetailModal({
  id,
  onChanged,
  onClose,
}: {
  id: string;
  onChanged: () => void;
  onClose: () => void;
}) {
  const t = useT(texts);
  const newestRequest = useRef(0);
  const [mode, setMode] = useState<Mode>();
  const { data, error, reload, setData } = useLoad(
    async (signal) => {
      newestRequest.current += 1;
      return (await api.get(id, undefined, { signal })).data.transfer;
    },
    [id],
  );
  useLiveReload("transfer:update", reload, (event) => event.id === id);

  const act = useTransferAction(async (call: Call, successText?: string) => {
    const request = ++newestRequest.current;
    const { transfer, revertPending } = (await call()).data;
    // Where a read has crossed this action, a fresh read is newer than both.
    if (request === newestRequest.current) setData(() => transfer);
    else reload();
    if (successText && revertPending !== false) toast.success(successText);
    onChanged();
    announceChange();
  }, reload);
  const tick = useTransferAction(async (key: TodoKey, done: boolean) => {
    const { todoDone } = (await api.setTodo(id, { key, done })).data;
    setData((view) => ({ ...view, todoDone }));
  });

  return (
    <Dialog
      size="lg"
      icon={ArrowLeftRight}
      title={data ? companyLabel(data) : t("companyTransfer.title")}
      description={data && `${data.ref} · ${t(`companyTransfer.flow.${data.flow}`)}`}
      busy={act.pending}
      onClose={onClose}
    >
      <DataView data={data} error={transferError(error, t)} onRetry={reload}>
        {(view) => (
          <>
            <TransferFacts view={view} refused={blockersIn(act.error)} />
            {view.status === "completed" && (
              <FormSection title={t("companyTransfer.todo.title")}>
                {todoRows(view).map((key) => (
                  <Checkbox
                    key={key}
                    label={t(`companyTransfer.todo.${key}`)}
                    checked={view.todoDone.includes(key)}
                    onChange={(done) => tick.run(key, done)}
                  />
                ))}
              </FormSection>
            )}
            <Decisions view={view} act={act.attempt} mode={mode} setMode={setMode} />
          </>
        )}
      </DataView>
    </Dialog>
  );
}

interface DecisionsProps {
  view: TransferView;
  act: Act;
  mode: Mode;
  setMode: (mode: Mode) => void;
}

function Decisions({ view, act, mode, setMode }: DecisionsProps) {
  const t = useT(texts);
  const confirm = useConfirm();
  const { id, nextAction, revertRequest } = view;
  const acceptance = useAcceptance(nextAction === "accept");
  const [clientInstruction, setInstruction] = useState(false);
  const [copyAll, setCopyAll] = useState(true);
  const declineMode = declineIsConcern(view) ? "dispute" : "reject";
  const isChanged =
    (nextAction === "accept" && acceptance.isChanged) ||
    (nextAction === "approve" && !copyAll) ||
    (nextAction === "submit" && clientInstruction);

  async function cancel(): Promise<void> {
    const label = t("companyTransfer.detail.cancel");
    if (
      await confirm({
        title: label,
        message: companyLabel(view),
        confirmLabel: label,
        danger: true,
      })
    )
      await act(() => api.cancel(id, {}), t("companyTransfer.detail.cancelled"));
  }

  if (mode) return <ReasonForm id={id} mode={mode} act={act} onLeave={() => setMode(undefined)} />;
  return (
    <Form onSubmit={() => undefined} isChanged={isChanged}>
      {nextAction === "accept" && <AcceptFields {...acceptance} />}
      {(nextAction === "approve" || nextAction === "submit") && (
        <Banner tone="info">{t("companyTransfer.afterwards")}</Banner>
      )}
      {nextAction === "approve" && (
        <Checkbox
          label={t("companyTransfer.detail.copyAll")}
          checked={copyAll}
          onChange={setCopyAll}
        />
      )}
      {nextAction === "submit" && (
        <Checkbox
          label={t("companyTransfer.instruction")}
          checked={clientInstruction}
          onChange={setInstruction}
        />
      )}
      {view.canRevert && revertRequest && (
        <Banner tone="info">
          {t(
            revertRequest.byMe
              ? "companyTransfer.detail.revertAsked"
              : "companyTransfer.detail.revertAskedByOther",
          )}
        </Banner>
      )}
      {view.revertObstacle && (
        <Banner tone="warning">
          {t(`companyTransfer.detail.revertObstacle.${view.revertObstacle}`)}
        </Banner>
      )}
      <FormActions>
        {canCancel(view) && <Button onClick={cancel}>{t("companyTransfer.detail.cancel")}</Button>}
        {view.canRevert && !revertRequest?.byMe && (
          <Button onClick={() => setMode("revert")}>{t("companyTransfer.reason.revert")}</Button>
        )}
        {(nextAction === "accept" || nextAction === "approve") && (
          <Button onClick={() => setMode(declineMode)}>
            {t(`companyTransfer.reason.${declineMode}`)}
          </Button>
        )}
        {view.status === "approved" && (
          <Button onClick={() => act(() => api.complete(id))}>
            {t("companyTransfer.detail.retry")}
          </Button>
        )}
        {nextAction === "accept" && (
          <Button
            variant="primary"
            disabled={!acceptance.body.hmrcAuthorisedDeclared}
            onClick={() =>
              act(() => api.accept(id, acceptance.body), t("companyTransfer.detail.accepted"))
            }
          >
            {t("companyTransfer.next.accept")}
          </Button>
        )}
        {nextAction === "approve" && (
          <Button
            variant="primary"
            onClick={() =>
              act(() => api.approve(id, { copyAll }), t("companyTransfer.detail.approved"))
            }
          >
            {t("companyTransfer.next.approve")}
          </Button>
        )}
        {nextAction === "submit" && (
          <Button
            variant="primary"
            onClick={() =>
              act(() => api.submit(id, { clientInstruction }), t("companyTransfer.wizard.sent"))
            }
          >
            {t("companyTransfer.next.submit")}
          </Button>
        )}
      </FormActions>
    </Form>
  );
}

const SUCCESS_TEXTS = { reject: "declined", dispute: "disputed", revert: "revertAsked" } as const;

function ReasonForm({
  id,
  mode,
  act,
  onLeave,
}: {
  id: string;
  mode: keyof typeof SUCCESS_TEXTS;
  act: Act;
  onLeave: () => void;
}) {
  const t = useT(texts);
  const [reason, setReason] = useState("");
  async function send(): Promise<void> {
    if (!reason.trim()) return;
    if (
      await act(
        () => api[mode](id, { reason: reason.trim() }),
        t(`companyTransfer.detail.${SUCCESS_TEXTS[mode]}`),
      )
    )
      onLeave();
  }
  return (
    <Form onSubmit={send} isChanged={reason !== ""}>
      <Textarea
        label={t("companyTransfer.reason.label")}
        required
        rows={3}
        maxLength={TRANSFER_LIMITS.reason}
        value={reason}
        onChange={setReason}
      />
      <FormActions>
        <Button onClick={onLeave}>{t("common.back")}</Button>
        <Button type="submit" variant="danger" disabled={!reason.trim()}>
          {t(`companyTransfer.reason.${mode}`)}
        </Button>
      </FormActions>
    </Form>
  );
}
