import { normaliseFreq, periodRange } from "@quorvex/rules/calendar/payPeriods";
import type { AdditionalFieldKey } from "@quorvex/rules/pay/salaryInputs";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { Button, IconButton } from "@quorvex/ui/Button";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { Menu, MenuGroup, MenuItem } from "@quorvex/ui/Menu";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { CalendarDays, Plus, X } from "lucide-react";
import { type Ref, useRef, useState } from "react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { AddHolidayPanel } from "../holiday/AddHolidayPanel.tsx";
import { PlannedHolidayCard } from "../holiday/HolidayCards.tsx";
import { addField, carriedFields, removeField } from "../payment/runRow.ts";
import { menuBlockText, statutoryMenuBlock } from "../statutory/menuBlock.ts";
import { RecordWithTopUp } from "../statutory/TopUpPanel.tsx";
import { texts } from "../texts.ts";
import { GRID_FIELDS } from "./DetailsRow.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";

type PanelDialog = "holiday" | "ssp" | "smp";

type ItemProps = SectionProps & { field: AdditionalFieldKey; ref?: Ref<HTMLInputElement> };

function ExtraItem({ row, change, field, ref }: ItemProps) {
  const t = useT(texts);
  const confirm = useConfirm();
  const label = t(`fields.${field}`);
  const isCarried = carriedFields(row.hourLines).some((carried) => carried === field);

  async function remove() {
    const question = {
      title: t("details.removeField", { field: label }),
      message: t("details.removeFieldText", { amount: formatMoney(row[field]) }),
      confirmLabel: t("common.remove"),
    };
    if (!row[field] || (await confirm(question))) change((latest) => removeField(latest, field));
  }

  return (
    <div className="flex items-end gap-0.5">
      <MoneyInput
        ref={ref}
        size="sm"
        className="w-36"
        label={label}
        readOnly={isCarried}
        value={row[field]}
        onChange={(pounds) => change({ [field]: pounds ?? 0 })}
      />
      {!isCarried && (
        <IconButton
          icon={X}
          size="sm"
          variant="ghost"
          label={t("details.removeField", { field: label })}
          onClick={() => void remove()}
        />
      )}
    </div>
  );
}

function StatutoryMenuItem({
  facts,
  run,
  kind,
  onClick,
}: SectionProps & { kind: "ssp" | "smp"; onClick: () => void }) {
  const t = useT(texts);
  const period = periodRange(run.paymentDate, normaliseFreq(facts.payrollType) ?? "M1");
  const block = statutoryMenuBlock(
    facts,
    kind === "ssp" ? "statutorySickPay" : "statutoryMaternityPay",
    period,
  );
  return (
    <MenuItem disabled={block !== null} onClick={onClick}>
      {t(`createPayrollModal.statMenu.${kind}`)}
      <span className="block max-w-64 text-xs whitespace-normal text-muted">
        {block ? menuBlockText(block, t) : t(`createPayrollModal.statMenu.${kind}Hint`)}
      </span>
    </MenuItem>
  );
}

/** The pay basis, the extra pay items, and the menu that adds items, a holiday and statutory pay. */
export function PayItems(props: SectionProps) {
  const t = useT(texts);
  const { run, row, facts, change } = props;
  const [dialog, setDialog] = useState<PanelDialog | null>(null);
  const [added, setAdded] = useState<AdditionalFieldKey | null>(null);
  const addedBox = useRef<HTMLInputElement>(null);
  const isInPanel = (field: AdditionalFieldKey) => !GRID_FIELDS.some((column) => column === field);
  const addable = run.data.additionalFields.filter(
    (field) => isInPanel(field) && !row.visibleFields.includes(field),
  );
  const canAddHoliday =
    !isPensionPayee(facts) && !carriedFields(row.hourLines).includes("holidayPay");

  return (
    <>
      <div className="flex flex-wrap items-end gap-x-3 gap-y-2">
        {!row.hourLines && (
          <SegmentedControl
            size="sm"
            label={t("details.salaryType")}
            value={row.salaryType}
            options={[
              { value: "fixed", label: t("details.fixed") },
              { value: "hourly", label: t("details.hourly") },
            ]}
            onChange={(value) => change({ salaryType: value === "hourly" ? "hourly" : "fixed" })}
          />
        )}
        {row.visibleFields.filter(isInPanel).map((field) => (
          <ExtraItem
            key={field}
            {...props}
            field={field}
            {...(field === added && { ref: addedBox })}
          />
        ))}
        <span className="ml-auto flex gap-2">
          {canAddHoliday && (
            <Button size="sm" icon={CalendarDays} onClick={() => setDialog("holiday")}>
              {t(`createPayrollModal.holiday.${row.holiday ? "change" : "title"}`)}
            </Button>
          )}
          <Menu
            nextFocus={added ? () => addedBox.current : undefined}
            onOpen={() => setAdded(null)}
            trigger={
              <Button size="sm" icon={Plus}>
                {t("details.addField")}
              </Button>
            }
          >
            {addable.map((field) => (
              <MenuItem
                key={field}
                onClick={() => {
                  change((latest) => addField(latest, field));
                  setAdded(field);
                }}
              >
                {t(`fields.${field}`)}
              </MenuItem>
            ))}
            {!isPensionPayee(facts) && (
              <MenuGroup label={t("details.statutory")}>
                {(["ssp", "smp"] as const).map((kind) => (
                  <StatutoryMenuItem
                    key={kind}
                    {...props}
                    kind={kind}
                    onClick={() => setDialog(kind)}
                  />
                ))}
              </MenuGroup>
            )}
          </Menu>
        </span>
      </div>
      {canAddHoliday && <PlannedHolidayCard {...props} onAdd={() => setDialog("holiday")} />}
      {dialog === "holiday" && <AddHolidayPanel {...props} onClose={() => setDialog(null)} />}
      {(dialog === "ssp" || dialog === "smp") && (
        <RecordWithTopUp {...props} kind={dialog} onClose={() => setDialog(null)} />
      )}
    </>
  );
}
