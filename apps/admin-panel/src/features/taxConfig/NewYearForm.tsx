/*
 * Asks for a year to copy and a name for the new one, then passes both to the caller, which does
 * the cloning. The choices and the suggested name come from the documents already listed, so no
 * request is made here.
 */
import type { TaxYearView } from "@quorvex/contracts/api/admin/taxYears";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { isTaxYear, suggestNextYear } from "./taxYearForm.ts";

interface Props {
  documents: readonly TaxYearView[];
  onClone: (years: { sourceYear: string; newYear: string }) => Promise<unknown>;
  onClose: () => void;
}

export function NewYearForm({ documents, onClone, onClose }: Props) {
  // Several documents can share a year, such as an archived and an active 26-27, and the Set
  // leaves one option for them. The first document's year is preselected.
  const years = [...new Set(documents.map(({ taxYear }) => taxYear))];
  const form = useForm(
    { sourceYear: years[0] ?? "", newYear: suggestNextYear(documents) },
    ({ sourceYear, newYear }) => ({
      sourceYear: !sourceYear && "Choose the year to copy.",
      newYear: !isTaxYear(newYear.trim()) && "Enter the year as YY-YY, such as 28-29.",
    }),
  );
  // Trimmed here as in the check above: " 28-29 " passes the check, and must be sent as "28-29".
  const submit = form.submit(({ sourceYear, newYear }) =>
    onClone({ sourceYear, newYear: newYear.trim() }),
  );

  return (
    <Card
      title="New tax year"
      description="It starts as a draft with another year's rates. The payroll ignores drafts."
      className="max-w-2xl"
    >
      <Form onSubmit={submit}>
        <FormGrid>
          <CustomSelect
            label="Copy from"
            options={years.map((year) => ({ value: year, label: year }))}
            {...form.field("sourceYear")}
          />
          <TextInput label="New year" placeholder="28-29" {...form.field("newYear")} />
        </FormGrid>
        <FormActions>
          <Button onClick={onClose}>Cancel</Button>
          <Button type="submit" variant="primary">
            Create draft
          </Button>
        </FormActions>
      </Form>
    </Card>
  );
}
