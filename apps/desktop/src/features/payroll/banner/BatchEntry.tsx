import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { isLeaverRun } from "@quorvex/rules/employment/leaverFps";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Menu, MenuGroup, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Spinner } from "@quorvex/ui/Spinner";
import { Eye, LifeBuoy, RefreshCw, Repeat, Send, Trash2, UserPen } from "lucide-react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { finalChoiceLabel } from "../../fpsMessages/finalChoice.ts";
import { FpsProblems } from "../../fpsMessages/FpsProblems.tsx";
import { FpsWarnings } from "../../fpsMessages/FpsWarnings.tsx";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { waitToBeSent } from "../../fpsMessages/submissionStatus.ts";
import { RunPeople } from "../RunPeople.tsx";
import { texts } from "../texts.ts";
import { BatchNotes } from "./BatchNotes.tsx";
import {
  canMakeAgain,
  hasOldAdvice,
  isInFlight,
  isStoppedByRecord,
  isStuck,
  monthLabel,
} from "./listedRuns.ts";
import type { Submissions } from "./useSubmissions.ts";

export type BatchDialog =
  | { kind: "discard" | "again" | "stuck" | "received" | "company" }
  | { kind: "edit"; employeeId?: string; payId?: string | null };

type Props = {
  batch: ListedPayRun;
  names: readonly string[];
  nowMs: number;
  actions: Submissions;
  onDialog: (dialog: BatchDialog) => void;
  onOpen: () => void;
};

export function BatchEntry(props: Props) {
  const { batch, names, nowMs, actions, onDialog } = props;
  const t = useT(texts);
  const id = idText(batch._id);
  const state = actions.states[id] ?? {};
  const label = monthLabel(batch, t);
  const stuck = isStuck(batch, nowMs);
  const wait = waitToBeSent(batch, nowMs);
  const isOnItsWay = isInFlight(batch, nowMs);
  const choice = batch.finalSubmissionChoice;

  return (
    <li aria-label={label} className="flex flex-col gap-3 px-5 py-3.5">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-64">
          <p className="flex flex-wrap items-center gap-2 font-semibold">
            {label}
            <SubmissionStatusBadge
              status={wait === "short" ? "submitting" : (batch.submissionStatus ?? "draft")}
            />
            {choice && choice !== "none" && <Badge>{finalChoiceLabel(choice, t.language)}</Badge>}
          </p>
          <p className="text-sm text-muted">
            <RunPeople names={names} count={batch.totalEmployees} /> ·{" "}
            {t("banner.net", { amount: formatMoney(batch.totalNetAmount) })}
          </p>
        </div>
        {isOnItsWay && (
          <output className="flex items-center gap-2 text-sm text-muted">
            {state.send?.phase === "pending" && <Spinner />}
            {t(state.send?.phase === "pending" ? "banner.waiting" : "banner.answerLater")}
          </output>
        )}
        {stuck && (
          <Button
            size="sm"
            icon={LifeBuoy}
            disabled={state.busy}
            onClick={() => onDialog({ kind: "stuck" })}
          >
            {t("banner.stuck.open")}
          </Button>
        )}
        {!isOnItsWay && !stuck && <BatchControls {...props} />}
      </div>
      {!isOnItsWay && (
        <>
          <BatchNotes
            batch={batch}
            state={state}
            stuck={stuck}
            waitsLong={wait === "long"}
            onEdit={(employeeId) => onDialog({ kind: "edit", employeeId })}
            onEditCompany={() => onDialog({ kind: "company" })}
            onMakeAgain={isOutdated(batch) ? undefined : () => onDialog({ kind: "again" })}
          />
          {batch.carriedOver && !batch.carriedOver.reviewedAt && (
            <Banner
              tone="warning"
              actions={
                <Button size="sm" disabled={state.busy} onClick={() => actions.markReviewed(id)}>
                  {t("companyTransfer.carried.markReviewed")}
                </Button>
              }
            >
              {t("companyTransfer.errors.BATCH_CARRIED_REVIEW")}
            </Banner>
          )}
          <FpsProblems
            validation={
              isStoppedByRecord(batch) || hasOldAdvice(batch) ? null : batch.fpsValidation
            }
            onEdit={({ employeeId, payId }) => onDialog({ kind: "edit", employeeId, payId })}
            onEditCompany={() => onDialog({ kind: "company" })}
          />
          <FpsWarnings warnings={batch.fpsValidation?.warnings} />
        </>
      )}
    </li>
  );
}

/** What stops a run until it is worked out anew. The messages say so, too. */
const OUTDATED: readonly (string | undefined)[] = [
  "NI_AGGREGATION_CHANGED",
  "STARTER_CHANGED",
  "STARTER_P45_CHANGED",
  "YEAR_TO_DATE_MOVED",
];

function isOutdated({ recordsChanged, replaced, fpsValidation }: ListedPayRun): boolean {
  return (
    recordsChanged === true || replaced !== undefined || OUTDATED.includes(fpsValidation?.detail)
  );
}

function BatchControls({ batch, nowMs, actions, onDialog, onOpen }: Props) {
  const t = useT(texts);
  const id = idText(batch._id);
  const { busy, send } = actions.states[id] ?? {};
  const mustMakeAgain = isOutdated(batch);
  const isLeaver = isLeaverRun(batch);
  const waits = waitToBeSent(batch, nowMs) !== null;
  const canSend =
    batch.submissionStatus === "ready" &&
    send?.phase !== "submit_unknown" &&
    !mustMakeAgain &&
    !waits;
  const makeAgain = () => onDialog({ kind: "again" });
  return (
    <div className="flex flex-wrap items-center gap-2">
      {!waits && (
        <Button
          size="sm"
          icon={RefreshCw}
          disabled={busy}
          onClick={() => actions.handleRevalidate(id)}
        >
          {t("banner.recheck")}
        </Button>
      )}
      {mustMakeAgain && (
        <Button size="sm" variant="primary" icon={Repeat} disabled={busy} onClick={makeAgain}>
          {t("again.make")}
        </Button>
      )}
      {canSend && (
        <Button
          size="sm"
          variant="primary"
          icon={Send}
          disabled={busy}
          onClick={() => actions.handleSendClick(id)}
        >
          {t("banner.send")}
        </Button>
      )}
      <Menu label={t("banner.more")}>
        <MenuItem icon={Eye} onClick={onOpen}>
          {t("payroll.runs.open")}
        </MenuItem>
        <MenuItem icon={UserPen} onClick={() => onDialog({ kind: "edit" })}>
          {t("banner.editEmployee")}
        </MenuItem>
        {!mustMakeAgain && !batch.oldPay && !batch.addedSince && canMakeAgain(batch) && (
          <MenuItem icon={Repeat} disabled={busy} onClick={makeAgain}>
            {t("again.make")}
          </MenuItem>
        )}
        {batch.hmrc?.abandonedUncertain && (
          <MenuItem icon={LifeBuoy} disabled={busy} onClick={() => onDialog({ kind: "received" })}>
            {t("banner.stuck.received")}
          </MenuItem>
        )}
        <MenuSeparator />
        <MenuGroup label={finalChoiceLabel("title", t.language)}>
          {(["none", "year", "ceased"] as const).map((choice) => (
            <MenuItem
              key={choice}
              checked={choice === batch.finalSubmissionChoice}
              disabled={busy}
              onClick={() => actions.handleFinalChoice(id, choice)}
            >
              {finalChoiceLabel(choice, t.language)}
            </MenuItem>
          ))}
        </MenuGroup>
        <MenuSeparator />
        <MenuItem
          icon={Trash2}
          danger
          disabled={busy}
          onClick={() => onDialog({ kind: "discard" })}
        >
          {t(isLeaver ? "banner.leaver.discard" : "banner.discard")}
        </MenuItem>
      </Menu>
    </div>
  );
}
