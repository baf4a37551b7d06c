import { Checkbox } from "@quorvex/ui/Checkbox";
import { FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import type { ReactNode } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import {
  ChecklistAnswers,
  ExistingAnswers,
  P45Answers,
  PensionAnswers,
  SecondedAnswers,
} from "./StarterAnswers.tsx";
import type { OpeningHolder } from "./starterChecks.ts";
import { type StarterChoice, withSource } from "./starterChoice.ts";

const SOURCES = ["p45", "checklist", "none", "existing", "pension", "seconded"] as const;

const ANSWERS = {
  "": null,
  none: null,
  checklist: ChecklistAnswers,
  p45: P45Answers,
  existing: ExistingAnswers,
  pension: PensionAnswers,
  seconded: SecondedAnswers,
};

type Props = {
  value: StarterChoice;
  onChange: (value: StarterChoice) => void;
  isDirector: boolean;
  holder: OpeningHolder;
  /** Stands under the source's own questions. */
  children?: ReactNode;
};

/** The starter editor of both wizards. */
export function StarterFields({ value, onChange, isDirector, holder, children }: Props) {
  const t = useT(texts);
  const { starter, offPayrollWorker, pensionPayee } = value;
  const Answers = ANSWERS[starter.source];
  const canBePayee = !isDirector && starter.source !== "seconded";

  return (
    <>
      <RadioGroup
        label={t("starterInfo.source")}
        hideLabel
        layout="cards"
        options={SOURCES.map((source) => ({
          value: source,
          label: t(`starterInfo.sources.${source}`),
          description: t(`starterInfo.sourceHints.${source}`),
          disabled: source === "pension" && isDirector,
        }))}
        value={starter.source}
        onChange={(source) => onChange(withSource(value, source))}
      />
      {Answers && (
        <Answers
          value={starter}
          holder={holder}
          change={(changes) => onChange({ ...value, starter: { ...starter, ...changes } })}
        />
      )}
      {children}
      <div className="border-t pt-4">
        <FormGrid>
          <Checkbox
            label={t("starterInfo.offPayroll")}
            hint={t("starterInfo.offPayrollHint")}
            checked={offPayrollWorker}
            disabled={pensionPayee && !offPayrollWorker}
            onChange={(checked) => onChange({ ...value, offPayrollWorker: checked })}
          />
          <Checkbox
            label={t("starterInfo.pension.payee")}
            hint={t(`starterInfo.pension.${isDirector ? "notDirector" : "payeeHint"}`)}
            checked={pensionPayee}
            disabled={pensionPayee ? starter.source === "pension" : !canBePayee}
            onChange={(checked) =>
              onChange({
                ...value,
                pensionPayee: checked,
                offPayrollWorker: offPayrollWorker && !checked,
              })
            }
          />
        </FormGrid>
      </div>
    </>
  );
}
