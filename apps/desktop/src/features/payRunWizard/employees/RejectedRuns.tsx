import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { firstNames } from "../parts/firstNames.ts";
import { rejectedAdvice } from "../payment/blockingNote.ts";
import type { Candidate } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";

/** Names by the payday of the rejected run, oldest first. */
export function rejectedByPayday(candidates: readonly Candidate[]): [string, string[]][] {
  const names = new Map<string, string[]>();
  for (const { name, facts } of candidates)
    for (const { paymentDate } of facts.rejectedPayments ?? [])
      names.set(paymentDate, [...(names.get(paymentDate) ?? []), name]);
  return [...names].toSorted(([a], [b]) => a.localeCompare(b));
}

/** A rejected run has to count before the next one is made, or it can't be sent any more. */
export function RejectedRuns({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const rejected = rejectedByPayday(run.candidates);
  const [first] = rejected;
  if (!first) return null;
  const payments = run.candidates.flatMap(({ facts }) => facts.rejectedPayments ?? []);
  const advice = new Set(payments.map((payment) => rejectedAdvice(payment, t)));
  return (
    <Banner
      tone="danger"
      title={t("rejectedRuns.title")}
      actions={
        <Button size="sm" onClick={() => run.submit.openPayroll(first[0])}>
          {t("createPayrollModal.submit.toPayroll")}
        </Button>
      }
    >
      <ul className="my-1 list-disc pl-4">
        {rejected.map(([payday, names]) => (
          <li key={payday}>
            {t("rejectedRuns.of", { date: formatDate(payday) })}
            {": "}
            {firstNames(names, t)}
          </li>
        ))}
      </ul>
      {[...advice].join(" ")}
    </Banner>
  );
}
