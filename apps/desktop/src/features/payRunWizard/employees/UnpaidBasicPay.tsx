import { Banner } from "@quorvex/ui/Banner";
import { useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { firstNames } from "../parts/firstNames.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { withoutBasicPay } from "./withoutBasicPay.ts";

/** "Select all" leaves these people out, because their pay period has a payment. */
export function UnpaidBasicPay({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { candidates, paymentDate, worked } = run;
  const unpaid = useMemo(() => {
    const inRun = new Set(worked.map(({ row }) => row.id));
    return withoutBasicPay(
      candidates.filter(({ id }) => !inRun.has(id)),
      paymentDate,
      t,
    );
  }, [candidates, paymentDate, worked, t]);
  if (unpaid.size === 0) return null;
  return (
    <Banner tone="warning" title={t("unpaidBasicPay.title")}>
      <ul className="my-1 list-disc pl-4">
        {[...unpaid].map(([advice, names]) => (
          <li key={advice}>
            {firstNames(names, t)}
            {": "}
            {advice}
          </li>
        ))}
      </ul>
    </Banner>
  );
}
