import {
  OPENING_FIELDS,
  OPENING_NIC_FIELDS,
  type OpeningProblem,
} from "@quorvex/rules/employment/openingFields";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { Plus, Trash2 } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { niLetterOptions } from "../form/options.ts";
import { texts } from "../texts.ts";
import { MoneyInput } from "./MoneyInput.tsx";
import { type NicFigures, nicFiguresOf, type OpeningFigures } from "./starterValue.ts";

/** The FPS carries four NI letters: the current one and three others. */
const MAX_EARLIER_LETTERS = 3;
const COMMON_FIELDS = OPENING_FIELDS.filter(({ key }) => key === "taxablePay" || key === "tax");
const OTHER_FIELDS = OPENING_FIELDS.filter((field) => !COMMON_FIELDS.includes(field));

type Props = {
  value: OpeningFigures;
  onChange: (value: OpeningFigures) => void;
  niLetter: string;
  problem: OpeningProblem | null;
};

/** Year-to-date figures from the previous payroll software. */
export function OpeningFields({ value, onChange, niLetter, problem }: Props) {
  const t = useT(texts);
  const { nicEarlier } = value;
  const errorAt = (path: string) =>
    problem?.field === path && t(`starterInfo.opening.errors.${problem.reason}`);
  const setEarlier = (blocks: NicFigures[]) => onChange({ ...value, nicEarlier: blocks });

  const moneyInputs = (fields: typeof OPENING_FIELDS) =>
    fields.map(({ key, mayBeNegative }) => (
      <MoneyInput
        key={key}
        label={t(`starterInfo.opening.fields.${key}`)}
        hint={key === "benefits" && t("starterInfo.opening.benefitsHint")}
        value={value[key]}
        allowNegative={mayBeNegative}
        error={errorAt(key)}
        onChange={(amount) => onChange({ ...value, [key]: amount })}
      />
    ));
  const nicInputs = (block: NicFigures, path: string, change: (block: NicFigures) => void) => (
    <FormGrid columns={3}>
      {OPENING_NIC_FIELDS.map(({ key }) => (
        <MoneyInput
          key={key}
          label={t(`starterInfo.opening.fields.${key}`)}
          value={block[key]}
          error={errorAt(`${path}.${key}`)}
          onChange={(amount) => change({ ...block, [key]: amount })}
        />
      ))}
    </FormGrid>
  );

  return (
    <>
      <FormGrid columns={3}>
        <DateInput
          label={t("starterInfo.opening.lastPayDate")}
          required
          value={value.lastPayDate}
          error={value.lastPayDate !== "" && errorAt("lastPayDate")}
          onChange={(lastPayDate) => onChange({ ...value, lastPayDate })}
        />
        {moneyInputs(COMMON_FIELDS)}
      </FormGrid>
      <Disclosure
        title={t("starterInfo.opening.more")}
        defaultOpen={OTHER_FIELDS.some(({ key }) => value[key] !== "")}
      >
        <FormGrid columns={3}>{moneyInputs(OTHER_FIELDS)}</FormGrid>
      </Disclosure>
      <FormSection title={t("starterInfo.opening.nic", { letter: niLetter })}>
        {nicInputs(value.nic, "nic", (nic) => onChange({ ...value, nic }))}
      </FormSection>
      {nicEarlier.map((block, index) => {
        const change = (next: NicFigures) => setEarlier(nicEarlier.with(index, next));
        const title = t("starterInfo.opening.earlier", { number: index + 1 });
        return (
          <FormSection key={title} title={title}>
            <div className="flex items-start gap-2">
              <CustomSelect
                label={title}
                hideLabel
                className="flex-1"
                options={niLetterOptions(t)}
                value={block.letter}
                error={errorAt(`nicEarlier.${index}.letter`)}
                onChange={(letter) => change({ ...block, letter })}
              />
              <Button icon={Trash2} onClick={() => setEarlier(nicEarlier.toSpliced(index, 1))}>
                {t("common.remove")}
              </Button>
            </div>
            {nicInputs(block, `nicEarlier.${index}`, change)}
          </FormSection>
        );
      })}
      {nicEarlier.length < MAX_EARLIER_LETTERS && (
        <Button
          size="sm"
          icon={Plus}
          className="self-start"
          onClick={() => setEarlier([...nicEarlier, nicFiguresOf()])}
        >
          {t("starterInfo.opening.addEarlier")}
        </Button>
      )}
    </>
  );
}
