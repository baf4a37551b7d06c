import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { type ReactNode, useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { firstNames } from "../parts/firstNames.ts";
import { added, addedWithoutPay, paymentOpened } from "../run/runState.ts";
import { MAX_MULTI_EMPLOYEES } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts as employeeTexts } from "../../employeeForms/texts.ts";
import { texts } from "../texts.ts";
import { findLeftOut } from "./findLeftOut.ts";
import { type LeftOut, namesByAdvice } from "./leftOut.ts";

interface LinesProps {
  of: readonly LeftOut[];
  onEdit?: (person: LeftOut) => void;
}

function Lines({ of, onEdit }: LinesProps) {
  const t = useT(texts);
  if (of.length === 0) return null;
  return (
    <ul className="my-1 flex flex-col gap-1">
      {[...namesByAdvice(of)].map(([advice, names]) => {
        const toEdit = onEdit && of.find((one) => one.advice === advice && one.field);
        return (
          <li key={advice} className="flex flex-wrap items-center gap-x-3 gap-y-1">
            <span>
              <span className="font-medium">{firstNames(names, t)}</span>
              {": "}
              {advice}
            </span>
            {toEdit && (
              <Button size="sm" onClick={() => onEdit(toEdit)}>
                {employeeTexts[t.language]("editEmployeeModal.title")}
              </Button>
            )}
          </li>
        );
      })}
    </ul>
  );
}

interface AdviceProps extends LinesProps {
  title: string;
  /** Those whom a button adds, and the button: it stands beside their lines alone. */
  adding?: { ids: ReadonlySet<string | null>; button: ReactNode };
  text?: string;
}

function Advice({ of, title, adding, text, onEdit }: AdviceProps) {
  if (of.length === 0) return null;
  const toAdd = of.filter(({ id }) => adding?.ids.has(id));
  return (
    <Banner tone="warning" title={title}>
      {toAdd.length > 0 && (
        <div className="mt-1.5 flex flex-wrap items-center gap-x-3">
          <Lines of={toAdd} />
          {adding?.button}
        </div>
      )}
      <Lines of={of.filter((one) => !toAdd.includes(one))} onEdit={onEdit} />
      {text}
    </Banner>
  );
}

/** People who are owed pay, but whom "Select all" leaves out. */
export function LeftOutPeople({ run, onEdit }: { run: PayrollRun } & Pick<LinesProps, "onEdit">) {
  const t = useT(texts);
  const { candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId, finalChoice } =
    run;
  const { due, unpaid, leavers, addable } = useMemo(
    () =>
      findLeftOut(
        { candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId, finalChoice },
        t,
      ),
    [candidates, ticks, imports, paymentDate, worked, preselectedEmployeeId, finalChoice, t],
  );
  function addAll() {
    const withoutPay = new Set(due.flatMap(({ id, isUnpaid }) => (isUnpaid ? id : [])));
    for (const one of addable) run.dispatch(withoutPay.has(one.id) ? addedWithoutPay : added, one);
    run.dispatch(paymentOpened, null);
  }
  const hasRoom = worked.length + addable.length <= MAX_MULTI_EMPLOYEES;
  return (
    <>
      <Advice
        of={due}
        title={t("leftOut.title")}
        onEdit={onEdit}
        adding={{
          ids: new Set(addable.map(({ id }) => id)),
          button: hasRoom && (
            <Button size="sm" onClick={addAll}>
              {t("leftOut.add", { count: addable.length })}
            </Button>
          ),
        }}
      />
      <Advice of={unpaid} title={t("unpaidBasicPay.title")} />
      <Advice of={leavers} title={t("leavePayGoesOn.title")} text={t("leavePayGoesOn.text")} />
    </>
  );
}
