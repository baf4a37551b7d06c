import type { PayrollIdState } from "@quorvex/contracts/payrollIds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Banner } from "@quorvex/ui/Banner";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { formatDateTime } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { type T, texts } from "../texts.ts";

const TONES = {
  free: "neutral",
  locked: "info",
  inFlight: "warning",
  maybeSent: "warning",
  leaver: "warning",
} as const;

function heldByHmrc({ hmrcId, hmrcSource, unknownOld }: PayrollIdState, t: T): string {
  if (unknownOld) return t("payrollId.unknownOld");
  if (!hmrcId || !hmrcSource) return t("payrollId.nothingHeld");
  return t(`payrollId.sources.${hmrcSource}`, { id: hmrcId });
}

function submissionLines({ inFlight, maybeSent, leaverOpen }: PayrollIdState, t: T): string[] {
  return [
    ...inFlight.map(({ id, status, batchId: batch }) =>
      t(status === "pending" ? "payrollId.pending" : "payrollId.submitting", { id, batch }),
    ),
    ...maybeSent.map(({ id, at, batch }) =>
      t("payrollId.uncertain", { id, at: formatDateTime(at), batch: idText(batch) }),
    ),
    ...(leaverOpen ? [t("payrollId.leaverOpen")] : []),
  ];
}

/** What HMRC holds, and what that means for a change. */
export function IdSituation({ state }: { state: PayrollIdState }) {
  const t = useT(texts);
  return (
    <>
      <DescriptionList
        columns={2}
        className="rounded-lg border bg-sunken p-4"
        items={[
          { label: t("payrollId.current"), value: state.payrollId },
          { label: t("payrollId.held"), value: heldByHmrc(state, t) },
        ]}
      />
      <Banner tone={TONES[state.state]} title={t(`payrollId.states.${state.state}.title`)}>
        {t(`payrollId.states.${state.state}.text`)}
        <ul className="mt-1.5 list-disc pl-5 empty:hidden">
          {submissionLines(state, t).map((line) => (
            <li key={line}>{line}</li>
          ))}
        </ul>
      </Banner>
    </>
  );
}
