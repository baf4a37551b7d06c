/** The questions of each starter source. */
import { SECONDED_STAYS } from "@quorvex/rules/employment/seconded";
import { PENSION_BASES } from "@quorvex/rules/employment/starterSetup";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { TaxCodeInput } from "../TaxCodeInput.tsx";
import { texts } from "../texts.ts";
import { MoneyInput } from "./MoneyInput.tsx";
import { OpeningFields } from "./OpeningFields.tsx";
import { type OpeningHolder, openingProblem, yearOfEarlierPay } from "./starterChecks.ts";
import { EMPTY_OPENING, type StarterValue } from "./starterValue.ts";

export type AnswersProps = {
  value: StarterValue;
  change: (changes: Partial<StarterValue>) => void;
  holder: OpeningHolder;
};

export function ChecklistAnswers({ value, change }: AnswersProps) {
  const t = useT(texts);
  return (
    <RadioGroup
      label={t("starterInfo.statement")}
      help={t("starterInfo.statementHelp")}
      required
      options={(["A", "B", "C"] as const).map((letter) => ({
        value: letter,
        label: t("starterInfo.statementName", { letter }),
        description: t(`starterInfo.statements.${letter}`),
      }))}
      value={value.declaration}
      onChange={(declaration) => change({ declaration })}
    />
  );
}

function P45TaxCode({ value: { p45 }, change }: AnswersProps) {
  const t = useT(texts);
  return (
    <TaxCodeInput
      label={t("starterInfo.p45.taxCode")}
      required
      listId="p45-tax-code-suggestions"
      showSavedAs={false}
      value={p45.taxCode}
      onChange={(taxCode) => change({ p45: { ...p45, taxCode } })}
    />
  );
}

export function P45Answers(props: AnswersProps) {
  const t = useT(texts);
  const { p45 } = props.value;
  const set = (changes: Partial<typeof p45>) => props.change({ p45: { ...p45, ...changes } });
  return (
    <FormGrid>
      <DateInput
        label={t("starterInfo.p45.leavingDate")}
        required
        value={p45.leavingDate}
        onChange={(leavingDate) => set({ leavingDate })}
      />
      <P45TaxCode {...props} />
      {(["payToDate", "taxToDate"] as const).map((name) => (
        <MoneyInput
          key={name}
          label={t(`starterInfo.p45.${name}`)}
          value={p45[name]}
          onChange={(amount) => set({ [name]: amount })}
        />
      ))}
      {(["week1Month1", "studentLoanContinue"] as const).map((name) => (
        <Checkbox
          key={name}
          label={t(`starterInfo.p45.${name}`)}
          checked={p45[name]}
          onChange={(checked) => set({ [name]: checked })}
        />
      ))}
    </FormGrid>
  );
}

export function ExistingAnswers({ value, change, holder }: AnswersProps) {
  const t = useT(texts);
  const { start, startYear } = yearOfEarlierPay(holder);
  // Of a job that began this year, the pay of the one before is missing too.
  const mayBeUnpaid = value.opening === null && (holder.dateStarted ?? "") < start;
  return (
    <>
      <Checkbox
        label={t("starterInfo.opening.enter")}
        hint={t("starterInfo.opening.enterHint")}
        checked={value.opening !== null}
        onChange={(checked) =>
          change({ opening: checked ? EMPTY_OPENING : null, noEarlierPayIn: null })
        }
      />
      {mayBeUnpaid && (
        <Checkbox
          label={t("starterInfo.opening.noEarlierPay")}
          hint={t("starterInfo.opening.noEarlierPayHint", { year: formatTaxYear(startYear) })}
          checked={value.noEarlierPayIn === startYear}
          onChange={(checked) => change({ noEarlierPayIn: checked ? startYear : null })}
        />
      )}
      {value.opening && (
        <OpeningFields
          value={value.opening}
          onChange={(opening) => change({ opening })}
          niLetter={holder.nicCategory || "A"}
          problem={openingProblem(value, holder)}
        />
      )}
      <FormGrid>
        {(["payToDate", "taxToDate"] as const).map((name) => (
          <MoneyInput
            key={name}
            label={t(`starterInfo.opening.earlierJob.${name}`)}
            hint={name === "payToDate" && t("starterInfo.opening.earlierJob.hint")}
            value={value.earlierJob[name]}
            onChange={(amount) => change({ earlierJob: { ...value.earlierJob, [name]: amount } })}
          />
        ))}
      </FormGrid>
    </>
  );
}

export function PensionAnswers(props: AnswersProps) {
  const t = useT(texts);
  const { value, change } = props;
  const { occPension } = value;
  return (
    <>
      <RadioGroup
        label={t("starterInfo.pension.basis")}
        required
        options={PENSION_BASES.map((basis) => ({
          value: basis,
          label: t(`starterInfo.pension.bases.${basis}`),
        }))}
        value={value.pensionBasis}
        onChange={(pensionBasis) => change({ pensionBasis })}
      />
      <FormGrid>
        <MoneyInput
          label={t("starterInfo.pension.amount")}
          required
          value={occPension.amount}
          onChange={(amount) => change({ occPension: { ...occPension, amount } })}
        />
        {value.pensionBasis === "p45" && <P45TaxCode {...props} />}
      </FormGrid>
      <Checkbox
        label={t("starterInfo.pension.bereaved")}
        checked={occPension.bereaved}
        onChange={(bereaved) => change({ occPension: { ...occPension, bereaved } })}
      />
    </>
  );
}

export function SecondedAnswers({ value: { seconded }, change }: AnswersProps) {
  const t = useT(texts);
  return (
    <>
      <RadioGroup
        label={t("starterInfo.seconded.stay")}
        required
        options={SECONDED_STAYS.map((stay) => ({
          value: stay,
          label: t(`starterInfo.seconded.stays.${stay}`),
        }))}
        value={seconded.stay}
        onChange={(stay) => change({ seconded: { ...seconded, stay } })}
      />
      <Checkbox
        label={t("starterInfo.seconded.eea")}
        checked={seconded.eea}
        onChange={(eea) => change({ seconded: { ...seconded, eea } })}
      />
    </>
  );
}
