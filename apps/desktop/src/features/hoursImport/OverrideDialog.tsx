import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { OVERRIDE_REASONS, overrideProblem } from "@quorvex/rules/hoursImport/totals/buildApply";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Textarea } from "@quorvex/ui/TextInput";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { Choice } from "./Choice.tsx";
import type { NmwChoice } from "./preview.ts";
import { texts } from "./texts.ts";

const NOTE_MAX = 500;

interface Props {
  name: string;
  issue: ImportIssue;
  value: NmwChoice | undefined;
  onSave: (choice: NmwChoice) => void;
  onCancel: () => void;
}

/** Asks why an employee may be paid less than the minimum wage. */
export function OverrideDialog({ name, issue: { params }, value, onSave, onCancel }: Props) {
  const t = useT(texts);
  const [choice, setChoice] = useState<NmwChoice>(
    value ?? { reason: "ACCOMMODATION_OFFSET", note: "" },
  );
  const isChanged = useIsChanged(choice);
  const { short, rate, band } = params;
  const isValid = overrideProblem(choice) === null;
  return (
    <Dialog
      title={t("timesheetImport.override.title")}
      onClose={onCancel}
      isChanged={isChanged}
      onSubmit={() =>
        isValid && onSave({ ...choice, note: choice.reason === "OTHER" ? choice.note.trim() : "" })
      }
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!isValid}>
            {t("timesheetImport.override.save")}
          </Button>
        </>
      }
    >
      <p>
        {t("timesheetImport.override.text", {
          name,
          short: formatMoney(Number(short ?? 0)),
          rate: formatMoney(Number(rate ?? 0)),
          band: typeof band === "string" ? band : "",
        })}
      </p>
      <Choice
        label={t("timesheetImport.override.reason")}
        values={OVERRIDE_REASONS}
        value={choice.reason}
        labelOf={(reason) => t(`timesheetImport.override.reasons.${reason}`)}
        onChange={(reason) => setChoice({ ...choice, reason })}
      />
      {choice.reason === "OTHER" && (
        <Textarea
          label={t("timesheetImport.override.note")}
          hint={t("timesheetImport.override.noteHint")}
          maxLength={NOTE_MAX}
          value={choice.note}
          onChange={(note) => setChoice({ ...choice, note })}
        />
      )}
    </Dialog>
  );
}
