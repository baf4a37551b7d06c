import { inTaxMonth12 } from "@quorvex/rules/rti/finalSubmission";
import { Combobox } from "@quorvex/ui/Combobox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormGrid } from "@quorvex/ui/Form";
import { useMemo } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { finalChoiceLabel } from "../../fpsMessages/finalChoice.ts";
import { lateReasonOptionsFor } from "../../fpsMessages/lateReasons.ts";
import { added, finalChosen, lateReasonChosen } from "../run/runState.ts";
import { MAX_MULTI_EMPLOYEES, rowSelectable } from "../run/selection.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";

const FINAL_CHOICES = ["none", "year", "ceased"] as const;

interface Props {
  run: PayrollRun;
  /** A new payment closes the open one, and may turn the page. False while text there can't be used. */
  mayAdd: () => boolean;
}

/** What applies to the whole run: more employees, the late-reporting reason and the final submission. */
export function RunOptions({ run, mayAdd }: Props) {
  const t = useT(texts);
  const { worked, candidates, ticks, paymentDate, finalChoice } = run;
  const others = useMemo(
    () =>
      candidates.flatMap((candidate) => {
        const { id, name, extraOffer } = candidate;
        if (ticks.has(id)) return [];
        if (rowSelectable(candidate)) return [{ candidate, label: name }];
        const extra = `${name} · ${t("createPayrollModal.extra.offer")}`;
        return extraOffer?.ok ? [{ candidate, label: extra }] : [];
      }),
    [candidates, ticks, t],
  );
  const firstReason = worked[0]?.row.lateReason ?? "";
  const isMixed = worked.some(({ row }) => (row.lateReason ?? "") !== firstReason);
  return (
    <FormGrid columns={3}>
      <CustomSelect
        label={t("finalChoice.title")}
        hint={
          finalChoice === "none" && inTaxMonth12(paymentDate)
            ? t("finalChoice.month12Note")
            : undefined
        }
        value={finalChoice}
        options={FINAL_CHOICES.map((value) => ({
          value,
          label: finalChoiceLabel(value, t.language),
        }))}
        onChange={(value) =>
          run.dispatch(finalChosen, FINAL_CHOICES.find((choice) => choice === value) ?? "none")
        }
      />
      {run.isLate && (
        <CustomSelect
          label={t("late.forAll")}
          help={t("createPayrollModal.lateReasonDialog.hint")}
          value={isMixed ? "mixed" : firstReason}
          options={[
            isMixed && { value: "mixed", label: t("late.mixed"), disabled: true },
            ...lateReasonOptionsFor(t.language, paymentDate),
          ]}
          onChange={(reason) => run.dispatch(lateReasonChosen, reason)}
        />
      )}
      {others.length > 0 && worked.length < MAX_MULTI_EMPLOYEES && (
        <Combobox
          key={worked.length}
          label={t("details.addEmployee")}
          placeholder={t("createPayrollModal.employeeSearch.placeholder")}
          value=""
          options={others.map(({ candidate, label }) => ({ value: candidate.id, label }))}
          onChange={(value) => {
            const chosen = others.find(({ candidate }) => candidate.id === value);
            if (chosen && mayAdd()) run.dispatch(added, chosen.candidate);
          }}
        />
      )}
    </FormGrid>
  );
}
