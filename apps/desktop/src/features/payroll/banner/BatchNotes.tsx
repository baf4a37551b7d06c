import type { HmrcError } from "@quorvex/contracts/payRun";
import type { ListedPayRun } from "@quorvex/contracts/payRunViews";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../../shared/i18n/language.tsx";
import { finalSubmissionMessage, resolveFpsMessage } from "../../fpsMessages/fpsMessages.ts";
import { texts } from "../texts.ts";
import { changedYearText, isSendFailure, notSentText } from "./sending.ts";
import type { BatchState } from "./useSubmissions.ts";

type Props = { batch: ListedPayRun; state: BatchState; stuck: boolean; onEdit: () => void };

/** Why a run is where it is. */
export function BatchNotes({ batch, state, stuck, onEdit }: Props) {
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
  return (
    <>
      {status === "rejected" && (
        <Banner
          tone="danger"
          title={t("banner.rejectedTitle")}
          actions={
            <Button size="sm" onClick={onEdit}>
              {t("banner.editEmployee")}
            </Button>
          }
        >
          <ul className="my-1 list-disc pl-4">
            {[...(hmrc.hmrcErrors ?? []).entries()].map(([position, error]) => (
              <HmrcErrorLine key={position} error={error} />
            ))}
            {!hmrc.hmrcErrors?.length && hmrc.lastError && <li>{hmrc.lastError}</li>}
          </ul>
          {batch.replaced && t("banner.partlyReplaced", { count: batch.replaced.count })}
          {!batch.replaced && !batch.recordsChanged && t("banner.rejectedText")}
        </Banner>
      )}
      {stuck && <Banner tone="danger">{t("banner.submitUnknown")}</Banner>}
      {failure && <Banner tone="danger">{failure}</Banner>}
      {(changedMsg ?? batch.recordsChanged) && (
        <Banner tone="warning">
          {changedMsg ??
            (batch.changedYear ? changedYearText(batch.changedYear, t) : t("again.recordsChanged"))}
        </Banner>
      )}
      {notMarked && (
        <Banner tone="warning">{finalSubmissionMessage(notMarked.code, t.language)}</Banner>
      )}
      {batch.closedYearCorrection && <Banner>{t("banner.correction")}</Banner>}
    </>
  );
}

function HmrcErrorLine({ error: { number, text } }: { error: HmrcError }) {
  const { language } = useT(texts);
  const advice = resolveFpsMessage({ number }, language);
  return (
    <li>
      {number && `[${number}] `}
      {text}
      {advice.mapped && <span className="block font-medium">{advice.text}</span>}
    </li>
  );
}
