/*
 * Shows an employee's company cars and vans in one table, with the benefits list below it. Cars
 * and vans are stored differently, so both are first turned into `Vehicle` rows that carry their
 * name, dates, yearly values and the dialog a click opens. The values are worked out here from the
 * tax rates and today's date. One `dialog` state leads from the table to a form and, for a car, on
 * to a message after saving.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Table, type Column } from "@quorvex/ui/Table";
import { useState } from "react";
import { ukToday } from "@quorvex/rules/calendar/days";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useTaxRates } from "../../../shared/taxConfig/taxConfig.ts";
import { texts } from "../texts.ts";
import type { Profile, SectionProps } from "../profile.ts";
import { vanCashEquivalent } from "@quorvex/rules/benefits/cashEquivalents";
import { vanFromRecord } from "@quorvex/rules/benefits/vehicleRecords";
import { Car, CircleCheck, Truck } from "lucide-react";
import { BenefitList } from "./BenefitList.tsx";
import { CarBenefitsModal } from "./CarBenefitsModal.tsx";
import { carPreview, previewRates } from "./carForm.ts";
import { earlierPaymentsOf } from "./earlierPayments.ts";
import { VanBenefitsModal } from "./VanBenefitsModal.tsx";
import { vanName } from "./vanForm.ts";

/**
 * "carSaved" is the message that follows a saved car. `carId` is used only with "car"; without it
 * the car form picks its own starting car.
 */
type OpenDialog = { kind: "car" | "van" | "carSaved"; carId?: string };

interface Vehicle {
  key: string;
  name: string;
  from?: string | null;
  to?: string | null;
  /** Pounds for the tax year of the preview, with fuel. */
  value?: { cashEquiv: number; fuelCashEquiv: number };
  /**
   * Kept in the row so that the click handler needn't know whether it has a car or a van.
   */
  dialog: OpenDialog;
}

interface Props extends SectionProps {
  payrolls: Profile["payrolls"];
}

/**
 * `payrolls` is needed only for the earlier payments. The rest stays together as `section` and is
 * spread into both vehicle forms.
 */
export function BenefitsTab({ payrolls, ...section }: Props) {
  const t = useT(texts);
  const { employee } = section;
  const rates = useTaxRates();
  const [dialog, setDialog] = useState<OpenDialog>();
  const close = () => setDialog(undefined);
  const canEdit = employee.status === "active";
  // Read once per render and shared, so that the car values, the tax year and the earlier payments
  // all rest on the same day.
  const today = ukToday();
  // May be empty when there are no rates to use; the van values and the year in the headers then
  // drop out, but the table is still drawn.
  const year = previewRates(rates, today);

  // Cars come first and use their record id as key. Vans are keyed by position, so the third van
  // has the key "2", and their click carries no id: the van form opens for the employee and not
  // for one van. Both lists may be absent, which gives an empty table.
  const vehicles: Vehicle[] = [
    ...(employee.benefits?.cars ?? []).map((car) => ({
      key: car._id ?? "",
      name: `${car.carID} · ${car.carMake}`,
      from: car.carAvailFrom,
      to: car.carAvailTo,
      value: carPreview(car, rates, today),
      dialog: { kind: "car" as const, carId: car._id },
    })),
    ...(employee.companyVans ?? []).map((van, index) => ({
      key: String(index),
      name: t("vanBenefits.named", { name: vanName(van, index) }),
      from: van.availFrom,
      to: van.availTo,
      value: year && vanCashEquivalent(vanFromRecord(van), year.bik, year.startYear),
      dialog: { kind: "van" as const },
    })),
  ];
  // The amounts hold for one tax year only, so the header names it. Without a known year the plain
  // label is used.
  const inYear = (label: string) => (year ? `${label} ${formatTaxYear(year.startYear)}` : label);
  const columns: Column<Vehicle>[] = [
    {
      key: "name",
      header: t("vehicles.vehicle"),
      cell: (row) => row.name,
      className: "whitespace-nowrap",
    },
    { key: "from", header: t("vanBenefits.fields.availFrom"), cell: (row) => formatDate(row.from) },
    { key: "to", header: t("vanBenefits.fields.availTo"), cell: (row) => formatDate(row.to) },
    {
      key: "value",
      header: inYear(t("vehicles.value")),
      align: "right",
      // `value` can be missing for a row, so the amount is read with `?.` and `formatMoney` may be
      // given undefined.
      cell: (row) => formatMoney(row.value?.cashEquiv),
    },
    {
      key: "fuel",
      header: inYear(t("vehicles.fuel")),
      align: "right",
      cell: (row) => formatMoney(row.value?.fuelCashEquiv),
    },
  ];
  // Opens the forms without a row. The car form then starts with the first active car, or with
  // another or a new one if none is active.
  const actions = (
    <>
      <Button size="sm" icon={Car} onClick={() => setDialog({ kind: "car" })}>
        {t("carBenefits.title")}
      </Button>
      <Button size="sm" icon={Truck} onClick={() => setDialog({ kind: "van" })}>
        {t("vanBenefits.title")}
      </Button>
    </>
  );

  // For an employee who isn't active the buttons are gone and rows take no click, so neither
  // vehicle form can be reached. Saving a car sets `dialog` to "carSaved" in one step, which takes
  // the form away and puts the message in its place.
  return (
    <div className="flex flex-col gap-5">
      <Card
        flush
        title={t("vehicles.title")}
        description={t("vehicles.description")}
        actions={canEdit && actions}
      >
        <Table
          label={t("vehicles.title")}
          rows={vehicles}
          rowKey={(row) => row.key}
          columns={columns}
          onRowClick={canEdit ? (row) => setDialog(row.dialog) : undefined}
          empty={<EmptyState compact icon={Car} title={t("vehicles.empty")} />}
        />
      </Card>
      <BenefitList employee={employee} earlier={earlierPaymentsOf(employee, payrolls, today)} />
      {dialog?.kind === "car" && (
        <CarBenefitsModal
          {...section}
          carId={dialog.carId}
          onSaved={() => setDialog({ kind: "carSaved" })}
          onClose={close}
        />
      )}
      {dialog?.kind === "van" && <VanBenefitsModal {...section} onClose={close} />}
      {dialog?.kind === "carSaved" && (
        <Dialog
          size="sm"
          tone="success"
          icon={CircleCheck}
          title={t("carBenefits.savedTitle")}
          description={t("carBenefits.savedText")}
          onClose={close}
          footer={<DialogCancel>{t("common.done")}</DialogCancel>}
        />
      )}
    </div>
  );
}
