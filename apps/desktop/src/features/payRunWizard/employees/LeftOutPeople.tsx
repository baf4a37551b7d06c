import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { type ReactNode, useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { firstNames } from "../parts/firstNames.ts";
import { added, paymentOpened } from "../run/runState.ts";
import { isTicked, MAX_MULTI_EMPLOYEES, rowSelectable } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";
import { hoursNotPaid } from "./hoursNotPaid.ts";
import { leavePayGoesOn } from "./leavePayGoesOn.ts";
import { notPayable } from "./notPayable.ts";
import { notTicked } from "./notTicked.ts";
import { withoutBasicPay } from "./withoutBasicPay.ts";

function Advice({
  of,
  title,
  text,
  actions,
}: {
  of: ReadonlyMap<string, string[]>;
  title: string;
  text?: string;
  actions?: ReactNode;
}) {
  const t = useT(texts);
  if (of.size === 0) return null;
  return (
    <Banner tone="warning" title={title} actions={actions}>
      <ul className="my-1 list-disc pl-4">
        {[...of].map(([advice, names]) => (
          <li key={advice}>
            {firstNames(names, t)}
            {": "}
            {advice}
          </li>
        ))}
      </ul>
      {text}
    </Banner>
  );
}

/** People who are owed pay, but whom "Select all" leaves out. */
export function LeftOutPeople({ run }: { run: PayrollRun }) {
  const t = useT(texts);
  const { candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId } = run;
  const { due, unpaid, leavers, addable } = useMemo(() => {
    const inRun = new Set(worked.map(({ row }) => row.id));
    const leftOut = candidates.filter((one) => !inRun.has(one.id) && !isTicked(one, ticks));
    // Step 1 has the reason beside the name. A run for one person leaves the others out by choice.
    const frequencies = worked.flatMap(({ row, facts }) =>
      preselectedEmployeeId || row.supplementary || row.pal
        ? []
        : (normaliseFreq(facts?.payrollType) ?? []),
    );
    const paidRun = { paymentDate, frequencies };
    // Everybody is named once, by the reason that says most.
    const blocked = notPayable(leftOut, paidRun, t);
    const isNamed = new Set([...blocked.values()].flat());
    const others = leftOut.filter(({ name }) => !isNamed.has(name));
    const withHours =
      frequencies.length > 0
        ? hoursNotPaid(others, { imports, worked }, paidRun, t)
        : new Map<string, never>();
    for (const name of [...withHours.values()].flat()) isNamed.add(name);
    const without = others.filter(({ name }) => !isNamed.has(name));
    const all = new Map([...withHours, ...notTicked(without, worked, paidRun, t), ...blocked]);
    const canAdd = [...all].filter(([advice]) => advice.startsWith(t("leftOut.notTicked")));
    const names = new Set(canAdd.flatMap(([, some]) => some));
    return {
      due: all,
      addable: others.filter((one) => names.has(one.name) && rowSelectable(one)),
      unpaid: withoutBasicPay(leftOut, paymentDate, t, candidates),
      leavers: leavePayGoesOn(leftOut, paymentDate, t),
    };
  }, [candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId, t]);
  function addAll() {
    for (const one of addable) run.dispatch(added, one);
    run.dispatch(paymentOpened, null);
  }
  const hasRoom = worked.length + addable.length <= MAX_MULTI_EMPLOYEES;
  return (
    <>
      <Advice
        of={due}
        title={t("leftOut.title")}
        actions={
          addable.length > 0 &&
          hasRoom && (
            <Button size="sm" onClick={addAll}>
              {t("leftOut.add", { count: addable.length })}
            </Button>
          )
        }
      />
      <Advice of={unpaid} title={t("unpaidBasicPay.title")} />
      <Advice of={leavers} title={t("leavePayGoesOn.title")} text={t("leavePayGoesOn.text")} />
    </>
  );
}
