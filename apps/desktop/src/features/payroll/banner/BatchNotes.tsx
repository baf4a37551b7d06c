import type { HmrcError } from "@quorvex/contracts/payRun";
import type { FirstPeople, ListedPayRun } from "@quorvex/contracts/payRunViews";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Repeat } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import {
  finalSubmissionMessage,
  isAboutCompany,
  isRefusedUnread,
  resolveFpsMessage,
} from "../../fpsMessages/fpsMessages.ts";
import { texts as fpsTexts } from "../../fpsMessages/texts.ts";
import { type T, texts } from "../texts.ts";
import { changedAdvice, changedYearText, isSendFailure, notSentText } from "./sending.ts";
import { hasOldAdvice, isStoppedByRecord } from "./listedRuns.ts";
import type { BatchState } from "./useSubmissions.ts";

type Props = {
  batch: ListedPayRun;
  state: BatchState;
  stuck: boolean;
  /** The clerk has sent the run, and no worker has taken it yet. */
  waitsLong: boolean;
  /** Without an id, the clerk chooses the employee. */
  onEdit: (employeeId?: string) => void;
  onEditCompany: () => void;
  /** Missing where the run can't be sent before it is made again: its own button stands beside it. */
  onMakeAgain?: () => void;
};

/** A rejected run that was checked, and waits for what is done with other runs. */
const OVERTAKEN: readonly (string | undefined)[] = [
  "PERIOD_ALREADY_PAID",
  "YEAR_TO_DATE_MOVED",
  "YEAR_TO_DATE_SKIPPED",
];

function peopleText({ names, count }: FirstPeople, t: T): string {
  const more = count - names.length;
  return [names.join(", "), more > 0 && t("banner.andMore", { count: more })]
    .filter(Boolean)
    .join(" ");
}

function rejectedText({ submissionStatus, hmrc, closedYearCorrection }: ListedPayRun, t: T) {
  if (isRefusedUnread(hmrc?.hmrcErrors ?? []))
    return t(closedYearCorrection ? "banner.correctionUnread" : "banner.rejectedUnread");
  return t(submissionStatus === "rejected" ? "banner.rejectedText" : "banner.rejectedBeforeText");
}

/** Why a run is where it is. */
export function BatchNotes(props: Props) {
  const { batch, state, stuck, waitsLong, onEdit, onEditCompany, onMakeAgain } = props;
  const t = useT(texts);
  const { submissionStatus: status, hmrc = {} } = batch;
  const { send, changedMsg } = state;
  const notMarked = batch.fpsValidation?.warnings?.find(
    ({ code }) => code === "FPS_CEASED_NOT_MARKED",
  );
  const failure =
    send && "message" in send
      ? send.message
      : status === "ready" && isSendFailure(hmrc) && notSentText(hmrc, t);
  const errors = hmrc.hmrcErrors ?? [];
  const isRejected = status === "rejected";
  // `FpsProblems` then says what to do.
  const isOvertaken = OVERTAKEN.includes(batch.fpsValidation?.detail);
  return (
    <>
      {(isRejected || errors.length > 0) && (
        <Banner
          tone={isRejected ? "danger" : "warning"}
          title={t(isRejected ? "banner.rejectedTitle" : "banner.rejectedBefore")}
          actions={
            !isRefusedUnread(errors) && (
              <>
                {isAboutCompany(errors) && (
                  <Button size="sm" onClick={onEditCompany}>
                    {fpsTexts[t.language]("fps.editCompany")}
                  </Button>
                )}
                <Button size="sm" onClick={() => onEdit()}>
                  {t("banner.editEmployee")}
                </Button>
              </>
            )
          }
        >
          <ul className="my-1 list-disc pl-4">
            {[...errors.entries()].map(([position, error]) => (
              <HmrcErrorLine key={position} error={error} onEdit={onEdit} />
            ))}
            {errors.length === 0 && hmrc.lastError && <li>{hmrc.lastError}</li>}
          </ul>
          {batch.replaced && t("banner.partlyReplaced", { count: batch.replaced.count })}
          {!batch.replaced && !batch.recordsChanged && !isOvertaken && rejectedText(batch, t)}
        </Banner>
      )}
      {stuck && <Banner tone="danger">{t("banner.submitUnknown")}</Banner>}
      {waitsLong && <Banner tone="warning">{t("banner.notSentYet")}</Banner>}
      {failure && <Banner tone="danger">{failure}</Banner>}
      {(changedMsg ?? batch.recordsChanged) && (
        <Banner tone="warning">
          {changedMsg ??
            (batch.changedYear
              ? changedYearText(batch.changedYear, t)
              : t("again.recordsChanged", { advice: changedAdvice(batch.newTaxCode === true, t) }))}
        </Banner>
      )}
      {!changedMsg && !batch.recordsChanged && isStoppedByRecord(batch) && (
        <Banner>{t("banner.checkAgain")}</Banner>
      )}
      {hasOldAdvice(batch) && <Banner tone="warning">{t("banner.oldAdvice")}</Banner>}
      {(batch.oldPay ?? batch.addedSince) && onMakeAgain && (
        <Banner
          tone="warning"
          actions={
            <Button size="sm" icon={Repeat} disabled={state.busy} onClick={onMakeAgain}>
              {t("again.make")}
            </Button>
          }
        >
          {batch.oldPay && <p>{t("again.oldPay", { names: peopleText(batch.oldPay, t) })}</p>}
          {batch.addedSince && (
            <p>{t("again.addedSince", { names: peopleText(batch.addedSince, t) })}</p>
          )}
        </Banner>
      )}
      {batch.fixedPay && (
        <Banner tone="warning">
          {t("again.fixedPay", { names: peopleText(batch.fixedPay, t) })}
        </Banner>
      )}
      {notMarked && (
        <Banner tone="warning">{finalSubmissionMessage(notMarked.code, t.language)}</Banner>
      )}
      {batch.closedYearCorrection && <Banner>{t("banner.correction")}</Banner>}
    </>
  );
}

function HmrcErrorLine({ error, onEdit }: { error: HmrcError } & Pick<Props, "onEdit">) {
  const t = useT(texts);
  const { number, text, employeeName, employeeId } = error;
  const advice = resolveFpsMessage({ number }, t.language);
  return (
    <li>
      {number && `[${number}] `}
      {employeeName && <span className="font-semibold">{employeeName}: </span>}
      {text}
      {employeeId && (
        <Button size="sm" variant="link" className="ml-2" onClick={() => onEdit(employeeId)}>
          {t("banner.editThis")}
        </Button>
      )}
      {advice.mapped && <span className="block font-medium">{advice.text}</span>}
    </li>
  );
}
