import type { EpsSettingsView } from "@quorvex/contracts/api/eps";
import { namesSectors, STATE_AID_SECTORS } from "@quorvex/rules/rti/stateAid";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import type { useForm } from "@quorvex/ui/useForm.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CisField } from "./CisField.tsx";
import { type EpsForm, withSector } from "./epsRequest.ts";
import { monthOptions, TAX_MONTHS } from "./epsTexts.ts";
import { texts } from "./texts.ts";

type Props = {
  form: ReturnType<typeof useForm<EpsForm>>;
  year: number;
  month: number;
  onMonthChange: (month: number) => void;
  settings: EpsSettingsView;
  /** The CIS deductions that the year's EPSs have reported; undefined until they are loaded. */
  cisSoFar: number | undefined;
};

export function EpsFields({ form, year, month, onMonthChange, settings, cisSoFar }: Props) {
  const t = useT(texts);
  const { values } = form;
  const months = monthOptions(year, t);
  const none = { value: "" as const, label: t("eps.form.nothing") };
  const hasAccount = Boolean(settings.rtiSettings.bankAccount);
  return (
    <>
      <FormGrid>
        <CustomSelect
          label={t("eps.form.taxMonth")}
          options={months}
          value={String(month)}
          onChange={(chosen) => onMonthChange(Number(chosen))}
        />
        <CustomSelect
          label={t("eps.form.empAllce")}
          help={t("eps.form.empAllceHelp")}
          hint={values.empAllce && t(`eps.form.empAllceHint.${values.empAllce}`)}
          options={[
            none,
            { value: "yes", label: t("eps.form.claim") },
            { value: "no", label: t("eps.form.stopClaim") },
          ]}
          {...form.field("empAllce")}
        />
        {namesSectors(year, values.empAllce) && (
          <fieldset className="col-span-full flex flex-wrap gap-x-5 gap-y-2">
            <legend className="mb-1.5 text-sm font-medium">{t("eps.form.deMinimis")}</legend>
            {STATE_AID_SECTORS.map((sector) => (
              <Checkbox
                key={sector}
                label={t(`eps.sectors.${sector}`)}
                checked={values.sectors.includes(sector)}
                onChange={(isTicked) =>
                  form.set("sectors", withSector(values.sectors, sector, isTicked))
                }
              />
            ))}
          </fieldset>
        )}
        <CustomSelect
          label={t("eps.form.noPaymentFrom")}
          help={t("eps.form.noPaymentHelp")}
          options={[none, ...months]}
          {...form.field("noPaymentFrom")}
        />
        <CustomSelect
          label={t("eps.form.noPaymentTo")}
          disabled={!values.noPaymentFrom}
          options={[{ value: "", label: t("eps.form.sameMonth") }, ...months]}
          {...form.field("noPaymentTo")}
        />
        <CustomSelect
          label={t("eps.form.inactivity")}
          help={t("eps.form.inactivityHelp")}
          options={[
            none,
            ...TAX_MONTHS.map((count) => ({
              value: String(count),
              label: t("eps.form.nextMonths", { count }),
            })),
          ]}
          {...form.field("inactiveMonths")}
        />
        <CisField form={form} settings={settings} soFar={cisSoFar} />
      </FormGrid>
      <Checkbox
        label={t("eps.form.includeAccount")}
        disabled={!hasAccount && !values.includeAccount}
        hint={hasAccount ? undefined : t("eps.form.noAccount")}
        {...form.flag("includeAccount")}
      />
      {month === 12 && <Checkbox label={t("eps.form.forYear")} {...form.flag("forYear")} />}
      <Checkbox label={t("eps.form.schemeCeased")} {...form.flag("schemeCeased")} />
      {values.schemeCeased && (
        <DateInput
          label={t("eps.form.dateCeased")}
          required
          className="max-w-56"
          {...form.field("dateCeased")}
        />
      )}
    </>
  );
}
