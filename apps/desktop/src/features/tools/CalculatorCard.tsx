import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import type { ComponentProps, ReactNode } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { type Frequency, PERIOD_LENGTH } from "./calculators.ts";
import { texts } from "./texts.ts";

interface CalculatorCardProps extends Pick<
  ComponentProps<typeof Card>,
  "title" | "description" | "actions"
> {
  /** The inputs, laid out in two columns. */
  children: ReactNode;
  results: ComponentProps<typeof DescriptionList>["items"];
}

export function CalculatorCard({ children, results, ...card }: CalculatorCardProps) {
  return (
    <Card {...card}>
      <div className="grid items-start gap-6 @3xl:grid-cols-[3fr_2fr]">
        <div className="grid grid-cols-2 gap-4">{children}</div>
        <div className="rounded-lg bg-sunken px-4 py-2">
          <DescriptionList items={results} />
        </div>
      </div>
    </Card>
  );
}

export function FrequencySelect(field: { value: Frequency; onChange: (freq: Frequency) => void }) {
  const t = useT(texts);
  const options = (Object.keys(PERIOD_LENGTH) as Frequency[]).map((value) => ({
    value,
    label: t(`frequency.${value}`),
  }));
  return <CustomSelect label={t("tools.frequency")} options={options} {...field} />;
}
