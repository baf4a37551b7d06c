/*
 * Edits the four fields of a tax year that lie outside the rate sections: the two schema versions
 * and the first and last day. It holds no state: values come from the form, and edits go to the
 * caller.
 */
import { Card } from "@quorvex/ui/Card";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import type { TaxYearForm } from "./taxYearForm.ts";

interface Props {
  form: TaxYearForm;
  /**
   * Gets just the field that changed; the editor merges it into the rest of the form.
   */
  onEdit: (changes: Partial<TaxYearForm>) => void;
}

/**
 * A cleared version number arrives as null and is stored as 0, which keeps the field numeric and
 * is below 1, so the error appears at once.
 */
export function RtiFields({ form, onEdit }: Props) {
  return (
    <Card className="max-w-3xl">
      <FormGrid>
        <NumberInput
          label="RTI Namespace Version"
          hint="HMRC RTI schema namespace version (e.g. 1)."
          decimals={0}
          value={form.rtiNamespaceVersion}
          error={form.rtiNamespaceVersion < 1 && "Enter 1 or more."}
          onChange={(version) => onEdit({ rtiNamespaceVersion: version ?? 0 })}
        />
        <TextInput
          label="FPS Schema Version"
          hint="RIM / FPS package label (e.g. v1)."
          value={form.fpsSchemaVersion}
          onChange={(fpsSchemaVersion) => onEdit({ fpsSchemaVersion })}
        />
        <DateInput
          label="Effective From"
          hint="Tax year start — usually 6 April."
          value={form.effectiveFrom}
          onChange={(effectiveFrom) => onEdit({ effectiveFrom })}
        />
        <DateInput
          label="Effective To"
          hint="Tax year end — usually 5 April next year."
          value={form.effectiveTo}
          onChange={(effectiveTo) => onEdit({ effectiveTo })}
        />
      </FormGrid>
    </Card>
  );
}
