import type { Day } from "@quorvex/contracts/payPeriod";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";
import { isUnanswered, type StarterDecision, starterResult } from "./starterChecks.ts";
import type { StarterValue } from "./starterValue.ts";

type Props = {
  value: StarterValue;
  startDate: string;
  payFreq: string;
  /** Those that the form has. */
  taxCode: string;
  basisNonCumulative: boolean;
  /** The user decides whether the result goes on the record. */
  manual?: boolean;
  alreadyReported?: boolean;
  /** See `ruleDayOf`. */
  ruleDay?: Day;
  onApply?: (decision: StarterDecision) => void;
  showNeedStart?: boolean;
};

export function basisText(basisNonCumulative: boolean, t: T): string {
  return basisNonCumulative ? "Week1/Month1" : t("starterInfo.cumulative");
}

function Declaration({ isPension, letter }: { isPension: boolean; letter: string | null }) {
  const t = useT(texts);
  if (isPension) return t("starterInfo.pension.ruleNote");
  if (letter === null) return t("starterInfo.oneOff");
  return (
    <>
      {t("starterInfo.declaration")} <strong>{letter}</strong>.
    </>
  );
}

/** What HMRC's starter rule gives for the answers so far. */
export function StarterRuleNote({ value, showNeedStart = true, onApply, ...props }: Props) {
  const t = useT(texts);
  const result = starterResult(value, props.startDate, props.payFreq, props.ruleDay);
  if (result === null) return null;
  if (!result.ok && result.reason === "noStartDate") {
    return showNeedStart && <p className="text-sm text-muted">{t("starterInfo.needStart")}</p>;
  }
  if (!result.ok) {
    const text = t(`starterInfo.reasons.${result.reason}`);
    return isUnanswered(result.reason, value) ? (
      <p className="text-sm text-muted">{text}</p>
    ) : (
      <Banner tone="warning">{text}</Banner>
    );
  }

  const isInForm =
    props.taxCode === result.taxCode && props.basisNonCumulative === result.basisNonCumulative;
  const isOffered = props.manual && onApply && !isInForm;
  const isWithoutForm =
    value.source === "none" && !props.alreadyReported && props.taxCode === result.taxCode;
  const isTooLate = props.alreadyReported && value.source === "checklist";
  const applyButton = isOffered && !isTooLate && (
    <Button size="sm" onClick={() => onApply(result)}>
      {t("starterInfo.applyButton")}
    </Button>
  );
  return (
    <Banner tone={isWithoutForm ? "warning" : "success"} actions={applyButton}>
      <p>
        {t("starterInfo.rule")} <strong>{result.taxCode}</strong> (
        {basisText(result.basisNonCumulative, t)}).{" "}
        {value.source !== "seconded" && !props.alreadyReported && (
          <Declaration isPension={value.source === "pension"} letter={result.startDec} />
        )}
        {value.source === "seconded" && t("starterInfo.seconded.ruleNote")}{" "}
        {result.usePreviousPay && t("starterInfo.prevPayUsed")}
      </p>
      {isWithoutForm && <p className="mt-1">{t("starterInfo.withoutForm")}</p>}
      {isOffered && (
        <p className="mt-1">
          {t(isTooLate ? "starterInfo.applyAfterReport" : "starterInfo.applyIfNoHmrcCode")}
        </p>
      )}
    </Banner>
  );
}
