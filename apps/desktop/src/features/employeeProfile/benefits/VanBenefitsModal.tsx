import { digestOf } from "@quorvex/rules/editing/digest";
import { Button } from "@quorvex/ui/Button";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormError, FormGrid } from "@quorvex/ui/Form";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { saveList } from "../../../shared/editing/saveList.ts";
import { useRows } from "../../../shared/editing/useRows.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { DialogProps } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { Plus, Trash2, Truck } from "lucide-react";
import { MOST_VANS, VAN_ROWS, type VanForm, vanName, vanRowOf, vansError } from "./vanForm.ts";

interface FieldsProps {
  van: VanForm;
  name: string;
  onChange: (change: Partial<VanForm>) => void;
  onRemove: () => void;
}

const DAYS = ["availFrom", "availTo", "fuelProvided", "fuelWithdrawn"] as const;

function VanFields({ van, name, onChange, onRemove }: FieldsProps) {
  const t = useT(texts);
  return (
    <fieldset aria-label={name} className="flex flex-col gap-4 rounded-lg border p-4">
      <FormGrid>
        <TextInput
          label={t("vanBenefits.fields.vanID")}
          maxLength={35}
          value={van.vanID}
          onChange={(vanID) => onChange({ vanID })}
        />
        <MoneyInput
          label={t("carBenefits.fields.carPrivateUseContribution")}
          value={van.privateUseContribution}
          onChange={(privateUseContribution) => onChange({ privateUseContribution })}
        />
        {DAYS.map((field) => (
          <DateInput
            key={field}
            required={field === "availFrom"}
            label={t(`vanBenefits.fields.${field}`)}
            value={van[field]}
            onChange={(day) => onChange({ [field]: day })}
          />
        ))}
      </FormGrid>
      <div className="flex flex-wrap items-center gap-x-6 gap-y-2">
        <Checkbox
          label={t("carBenefits.status.active")}
          checked={van.status}
          onChange={(status) => onChange({ status })}
        />
        <Checkbox
          label={t("vanBenefits.fields.zeroEmission")}
          checked={van.zeroEmission}
          onChange={(zeroEmission) => onChange({ zeroEmission })}
        />
        <Button size="sm" variant="ghost" icon={Trash2} className="ml-auto" onClick={onRemove}>
          {t("common.remove")}
        </Button>
      </div>
    </fieldset>
  );
}

export function VanBenefitsModal({ employee, patch, onClose }: DialogProps) {
  const t = useT(texts);
  const stored = employee.companyVans ?? [];
  const vans = useRows(stored.map(vanRowOf), VAN_ROWS);
  const isChanged = hasChanges({ rows: vans.rows }, { rows: vans.opening });
  const [error, setError] = useState("");

  async function readNewer() {
    const { data } = await employeesAPI.getById(employee._id);
    patch({ companyVans: data.employee.companyVans });
  }

  const save = useAction(
    async () => {
      const list = vans.rows.map(({ key: _key, ...van }) => van);
      const problem = vansError(list, t);
      setError(problem);
      if (problem) return;
      const body = { vans: list, loadedDigest: digestOf(stored) };
      const { data } = await saveList(
        () => employeesAPI.updateCompanyVans(employee._id, body),
        readNewer,
      );
      patch({ companyVans: data.companyVans ?? [] });
      toast.success(t("common.saved"));
      onClose();
    },
    {
      onError: (failure) =>
        setError(serverErrorText(failure, t, t("vanBenefits.errors.saveFailed"))),
    },
  );

  return (
    <Dialog
      size="lg"
      icon={Truck}
      title={t("vanBenefits.title")}
      description={t("vanBenefits.description")}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={save.attempt}
      footer={<SaveFooter />}
    >
      <FormError>{error}</FormError>
      {vans.rows.map((van, index) => (
        <VanFields
          key={van.key}
          van={van}
          name={vanName(van, index)}
          onChange={(change) => vans.change(van.key, change)}
          onRemove={() => vans.remove(van.key)}
        />
      ))}
      <Button
        icon={Plus}
        className="self-start"
        disabled={vans.rows.length >= MOST_VANS}
        onClick={vans.add}
      >
        {t("vanBenefits.add")}
      </Button>
    </Dialog>
  );
}
