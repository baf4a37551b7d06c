import type { RtiSettings } from "@quorvex/contracts/company";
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
  settingsChanges,
  settingsProblem,
  yearFieldsOf,
} from "./epsSettings.ts";
import { monthOptions } from "./epsTexts.ts";
import { texts } from "./texts.ts";
import type { EpsController } from "./useEps.ts";

type Props = { saved: RtiSettings; year: number; controller: EpsController };

export function EpsSettingsForm({ saved, year, controller }: Props) {
  const t = useT(texts);
  const form = useForm(() => draftOf(saved, year));
  const { values } = form;
  const [source, setSource] = useState({ saved, year });
  if (source.saved !== saved || source.year !== year) {
    setSource({ saved, year });
    form.reset(
      source.saved === saved ? { ...values, ...yearFieldsOf(saved, year) } : draftOf(saved, year),
    );
  }
  const figures = controller.preview.data?.figures;
  const taxYear = formatTaxYear(year);
  // Another year brings its own figures.
  const hasYearChanges = () => hasChanges<object>(yearFieldsOf(saved, year), values);

  function save() {
    const problem = settingsProblem(values);
    if (!problem) {
      const loaded = draftOf(saved, year);
      return controller.saveSettings((stored) =>
        settingsChanges(draftOver(stored, values, loaded, year), stored, year, figures),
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
    <Form onSubmit={save} isChanged={hasChanges(values, draftOf(saved, year))}>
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
            hint={
              figures?.prevYearComplete
                ? t("eps.settings.serNics", { amount: formatMoney(figures.prevYearNics) })
                : t("eps.settings.serHint")
            }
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
          <Checkbox label={t("eps.settings.bfEa")} {...form.flag("bfEa")} />
          <Checkbox label={t("eps.settings.bfLevy")} {...form.flag("bfLevy")} />
        </FormSection>
      </Card>
    </Form>
  );
}
