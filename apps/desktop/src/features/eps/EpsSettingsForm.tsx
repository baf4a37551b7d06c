import type { EpsSettingsView } from "@quorvex/contracts/api/eps";
import { ukToday } from "@quorvex/rules/calendar/days";
import { statutoryTypesOf } from "@quorvex/rules/rti/statutoryRecovery";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Form, FormGrid, FormSection } from "@quorvex/ui/Form";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { LeaveGuard } from "../../shared/components/LeaveGuard.tsx";
import { formatMoney } from "../../shared/formats/money.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import { useT } from "../../shared/i18n/language.tsx";
import {
  draftOf,
  draftOver,
  quarterlyWaits,
  settingsChanges,
  settingsProblem,
  yearFieldsOf,
} from "./epsSettings.ts";
import { monthOptions } from "./epsTexts.ts";
import { texts } from "./texts.ts";
import type { EpsController } from "./useEps.ts";

type Props = { saved: EpsSettingsView; year: number; controller: EpsController };

export function EpsSettingsForm({ saved: view, year, controller }: Props) {
  const { rtiSettings: saved, limitedCompany: isLimited } = view;
  const t = useT(texts);
  const figures = controller.preview.data?.figures;
  const loaded = draftOf(saved, year, figures);
  const { ser } = loaded;
  const form = useForm(loaded);
  const { values } = form;
  const [source, setSource] = useState({ saved, year, ser });
  if (source.saved !== saved || source.year !== year) {
    setSource({ saved, year, ser });
    form.reset(
      source.saved === saved ? { ...values, ...yearFieldsOf(saved, year, figures) } : loaded,
    );
  } else if (source.ser !== ser) {
    // The figures that answer for the relief come later than the settings.
    setSource({ saved, year, ser });
    if (values.ser === source.ser) form.set("ser", ser);
  }
  const taxYear = formatTaxYear(year);
  // Another year brings its own figures.
  const hasYearChanges = () => hasChanges<object>(yearFieldsOf(saved, year, figures), values);

  const isReliefUnsaved = values.ser && saved.serByYear?.[year]?.eligible !== true;
  const isQuarterly = values.payeFreq === "quarterly";
  const frequencyHint = [
    isQuarterly && t("eps.settings.quarterlyOnly"),
    isQuarterly && quarterlyWaits(saved, figures, ukToday()) && t("eps.settings.frequencyFrom"),
  ]
    .filter(Boolean)
    .join(" ");

  function save() {
    const problem = settingsProblem(values);
    if (!problem) {
      return controller.saveSettings((stored) =>
        settingsChanges(draftOver(stored, values, loaded, year, figures), stored, year, figures),
      );
    }
    const text = t(`eps.settings.${problem}`);
    const missing = (["holder", "accountNo", "sortCode"] as const).find(
      (name) => !values[name].trim(),
    );
    form.setErrors({
      [problem === "bankIncomplete" ? (missing ?? "holder") : "levyAllowance"]: text,
    });
    return toast.error(text);
  }

  return (
    <Form onSubmit={save} isChanged={hasChanges(values, loaded)}>
      <LeaveGuard isChanged={hasYearChanges} />
      <Card
        footer={
          <Button type="submit" variant="primary" disabled={controller.busy}>
            {t("eps.settings.save")}
          </Button>
        }
      >
        <FormSection title={t("eps.settings.scheme")}>
          <FormGrid columns={3}>
            <CustomSelect
              label={t("eps.settings.payeFreq")}
              hint={frequencyHint}
              options={(["monthly", "quarterly"] as const).map((value) => ({
                value,
                label: t(`eps.settings.${value}`),
              }))}
              {...form.field("payeFreq")}
            />
            <CustomSelect
              label={t("eps.settings.annualPayMonth")}
              options={[
                { value: "", label: t("eps.settings.notAnnual") },
                ...monthOptions(year, t),
              ]}
              {...form.field("annualPayMonth")}
            />
          </FormGrid>
          <Checkbox
            label={t("eps.settings.ser", { taxYear })}
            hint={[
              figures?.prevYearComplete
                ? t("eps.settings.serNics", { amount: formatMoney(figures.prevYearNics) })
                : t("eps.settings.serHint"),
              // The box may be ticked beforehand, and the EPS is made with the saved settings.
              ...(isReliefUnsaved ? [t("eps.settings.serNotSaved")] : []),
            ].join(" ")}
            {...form.flag("ser")}
          />
          <Checkbox label={t("eps.settings.levyLiable")} {...form.flag("levyLiable")} />
          {values.levyLiable && (
            <TextInput
              label={t("eps.settings.levyAllowance")}
              hint={t("eps.settings.levyHint")}
              prefix="£"
              inputMode="numeric"
              className="max-w-sm"
              {...form.field("levyAllowance")}
            />
          )}
        </FormSection>
        <FormSection title={t("eps.settings.bank")} description={t("eps.settings.bankHint")}>
          <FormGrid columns={4}>
            {(["holder", "accountNo", "sortCode", "bsRef"] as const).map((name) => (
              <TextInput key={name} label={t(`eps.settings.${name}`)} {...form.field(name)} />
            ))}
          </FormGrid>
        </FormSection>
        <FormSection
          title={t("eps.settings.broughtForward", { taxYear })}
          description={t("eps.settings.broughtForwardHint")}
        >
          <FormGrid columns={4}>
            {statutoryTypesOf(year).map((type) => (
              <MoneyInput
                key={type}
                label={t(`eps.types.${type}`)}
                value={values.bfPaid[type] ?? null}
                onChange={(amount) => form.set("bfPaid", { ...values.bfPaid, [type]: amount })}
              />
            ))}
            <MoneyInput label={t("eps.settings.bfPayBill")} {...form.field("bfPayBill")} />
          </FormGrid>
          {isLimited && (
            <MoneyInput
              label={t("eps.settings.bfCis")}
              hint={t("eps.settings.bfCisHint")}
              className="max-w-sm"
              {...form.field("bfCis")}
            />
          )}
          <Checkbox label={t("eps.settings.bfEa")} {...form.flag("bfEa")} />
          <Checkbox label={t("eps.settings.bfLevy")} {...form.flag("bfLevy")} />
        </FormSection>
      </Card>
    </Form>
  );
}
