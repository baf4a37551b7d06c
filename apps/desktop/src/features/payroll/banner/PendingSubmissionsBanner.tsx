import type { ListedPayRun, PayRunTotals } from "@quorvex/contracts/payRunViews";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { cn } from "@quorvex/ui/cn.ts";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { Clock, TriangleAlert } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { isCompanyReference } from "../../fpsMessages/fpsMessages.ts";
import { type T, texts } from "../texts.ts";
import { type BatchDialog, BatchEntry } from "./BatchEntry.tsx";
import { isOtherThanPaid } from "./lateHours.ts";
import { LateHoursDialog } from "./LateHoursDialog.tsx";
import { LateReasonSubmitModal } from "./LateReasonSubmitModal.tsx";
import {
  canMakeAgain,
  isInFlight,
  isReplaced,
  monthLabel,
  needsAction,
  peopleOf,
} from "./listedRuns.ts";
import { StuckDialog } from "./StuckDialog.tsx";
import { type SubmissionsHost, useSubmissions } from "./useSubmissions.ts";
import { useNow } from "../../../shared/hooks/useNow.ts";

const RunEmployeeEdit = lazy(() => import("./RunEmployeeEdit.tsx"));
const CompanyReferencesModal = lazy(async () => ({
  default: (await import("../../companies/wizard/CompanyWizards.tsx")).CompanyReferencesModal,
}));

type Props = SubmissionsHost & {
  /** The company's newest runs, in any state. */
  batches: readonly ListedPayRun[];
  /** Where the names of a run's employees come from. */
  runs: readonly PayRunTotals[];
  onOpen: (batchId: string) => void;
};

function discardQuestion(batch: ListedPayRun, [name]: readonly string[], t: T) {
  const text = t("banner.discardText", { run: monthLabel(batch, t) });
  const loses = canMakeAgain(batch) && !isReplaced(batch);
  return isLeaverRun(batch)
    ? {
        title: t("banner.leaver.discardTitle"),
        message: t("banner.leaver.discardText", { name: name ?? t("banner.leaver.somebody") }),
        confirmLabel: t("banner.leaver.discard"),
      }
    : {
        title: t("banner.discardTitle"),
        message: loses ? `${text} ${t("banner.discardLoses")}` : text,
        confirmLabel: t("banner.discard"),
      };
}

/** The runs that HMRC doesn't have yet. */
export function PendingSubmissionsBanner({ batches, runs, onOpen, ...host }: Props) {
  const t = useT(texts);
  const nowMs = useNow();
  const actions = useSubmissions(host);
  const [dialog, setDialog] = useState<BatchDialog & { batch: ListedPayRun }>();
  const close = () => setDialog(undefined);
  const stateOf = (batch: ListedPayRun) => actions.states[idText(batch._id)] ?? {};
  const totalsOf = (batch: ListedPayRun) => runs.find(({ batchId }) => batchId === batch.batchId);
  const namesOf = (batch: ListedPayRun) => totalsOf(batch)?.names ?? [];

  const listed = batches.filter(
    (batch) =>
      !stateOf(batch).discarded &&
      !isReplaced(batch) &&
      (needsAction(batch, nowMs) || (isInFlight(batch, nowMs) && stateOf(batch).send)),
  );
  const replaced = batches.filter((batch) => !stateOf(batch).discarded && isReplaced(batch));
  const othersInFlight = batches.filter(
    (batch) => isInFlight(batch, nowMs) && !listed.includes(batch),
  ).length;
  const hasRejected = listed.some(({ submissionStatus }) => submissionStatus === "rejected");

  function recheckAfterEdit(edited: ListedPayRun, name: string) {
    for (const batch of listed) {
      const { checked, changedMsg } = stateOf(batch);
      const names = namesOf(batch);
      const mayHoldEmployee = names.length < batch.totalEmployees || names.includes(name);
      const isAffected = batch._id === edited._id || ((checked || changedMsg) && mayHoldEmployee);
      if (isAffected && needsAction(batch, nowMs)) void actions.handleRevalidate(idText(batch._id));
    }
  }

  function recheckAfterCompanyEdit(edited: ListedPayRun) {
    for (const batch of listed)
      if (batch._id === edited._id || batch.fpsValidation?.errors?.some(isCompanyReference))
        void actions.handleRevalidate(idText(batch._id));
  }

  const { late, lateHours } = actions;
  const dialogId = idText(dialog?.batch._id);
  return (
    <>
      {othersInFlight > 0 && (
        <Banner icon={Clock}>{t("banner.inFlight", { count: othersInFlight })}</Banner>
      )}
      {replaced.map((batch) => (
        <Banner
          key={batch.batchId}
          title={t("banner.replaced", { run: monthLabel(batch, t) })}
          actions={
            <Button size="sm" onClick={() => setDialog({ kind: "discard", batch })}>
              {t("banner.discard")}
            </Button>
          }
        >
          {t("banner.replacedText")}
        </Banner>
      ))}
      {listed.length > 0 && (
        <section
          aria-label={t("banner.label")}
          className={cn(
            "overflow-hidden rounded-xl border bg-surface shadow-card",
            hasRejected ? "border-danger/50" : "border-warning/40",
          )}
        >
          <h2
            className={cn(
              "flex items-center gap-2 px-5 py-2.5 font-semibold",
              hasRejected ? "bg-danger-soft text-danger" : "bg-warning-soft text-warning",
            )}
          >
            <TriangleAlert />
            {t("banner.title", { count: listed.length })}
          </h2>
          <ul className="divide-y">
            {listed.map((batch) => (
              <BatchEntry
                key={batch.batchId}
                batch={batch}
                names={peopleOf(totalsOf(batch), t)}
                nowMs={nowMs}
                actions={actions}
                onDialog={(opened) => setDialog({ ...opened, batch })}
                onOpen={() => onOpen(idText(batch._id))}
              />
            ))}
          </ul>
        </section>
      )}
      {lateHours && (
        <LateHoursDialog
          people={lateHours.hours.filter(isOtherThanPaid)}
          onMakeAgain={() => actions.doMakeAgain(lateHours.id).then(actions.closeLateHours)}
          onSend={() => actions.sendWithReasons(lateHours)}
          onClose={actions.closeLateHours}
        />
      )}
      {late && (
        <LateReasonSubmitModal
          key={late.id}
          companyId={host.companyId}
          batchId={late.id}
          rows={late.rows}
          onCancel={actions.closeLate}
          onSaved={(checked) => actions.afterLateReasons(late, checked)}
        />
      )}
      {dialog?.kind === "discard" && (
        <ConfirmDialog
          danger
          {...discardQuestion(dialog.batch, namesOf(dialog.batch), t)}
          onConfirm={() => actions.doDiscard(dialogId).then(close)}
          onClose={close}
        />
      )}
      {dialog?.kind === "again" && (
        <ConfirmDialog
          title={t("again.title")}
          message={t("again.text", { run: monthLabel(dialog.batch, t) })}
          confirmLabel={t("again.make")}
          onConfirm={() => actions.doMakeAgain(dialogId).then(close)}
          onClose={close}
        />
      )}
      {dialog?.kind === "stuck" && (
        <StuckDialog
          label={monthLabel(dialog.batch, t)}
          onResolve={(action) => actions.doResolveStuck(dialogId, action).then(close)}
          onClose={close}
        />
      )}
      {dialog?.kind === "received" && (
        <ConfirmDialog
          title={t("banner.stuck.received")}
          message={`${monthLabel(dialog.batch, t)}. ${t("banner.stuck.receivedHint")}`}
          confirmLabel={t("common.confirm")}
          onConfirm={() => actions.doResolveStuck(dialogId, "received").then(close)}
          onClose={close}
        />
      )}
      {dialog?.kind === "company" && (
        <Suspense>
          <CompanyReferencesModal
            companyId={host.companyId}
            onSaved={() => recheckAfterCompanyEdit(dialog.batch)}
            onClose={close}
          />
        </Suspense>
      )}
      {dialog?.kind === "edit" && (
        <Suspense>
          <RunEmployeeEdit
            companyId={host.companyId}
            batchId={dialogId}
            knownId={dialog.employeeId}
            payId={dialog.payId}
            onSaved={(name) => recheckAfterEdit(dialog.batch, name)}
            onClose={() => {
              close();
              host.onChanged();
            }}
          />
        </Suspense>
      )}
    </>
  );
}
