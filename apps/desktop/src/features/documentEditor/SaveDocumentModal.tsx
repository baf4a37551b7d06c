/*
 * Asks for the details under which a document is filed: title, type, status, company and employee.
 * openingDetails works out the starting values from the stored document and a newly chosen
 * company. The form holds an empty string for no company or employee, the pickers show it as NONE,
 * and `submit` hands it on as null. Changing the company clears the employee and loads the
 * employees of the new one.
 */
import type { DocumentInput, DocumentView } from "@quorvex/contracts/api/documents";
import { DOCUMENT_STATUSES, DOCUMENT_TYPES } from "@quorvex/contracts/document";
import { Combobox } from "@quorvex/ui/Combobox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { ChartColumn, File, FilePenLine, Receipt, Tag } from "lucide-react";
import { type ReactNode, useState } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { CardCompany } from "./companies.ts";
import { texts } from "./texts.ts";

/**
 * Needs an entry for each of DOCUMENT_TYPES, since the type buttons look up their icon and colour
 * here.
 */
const TYPE_LOOKS = {
  offer: { Icon: Tag, color: "text-hue-blue" },
  invoice: { Icon: Receipt, color: "text-hue-green" },
  contract: { Icon: FilePenLine, color: "text-hue-purple" },
  report: { Icon: ChartColumn, color: "text-hue-orange" },
  other: { Icon: File, color: "text-hue-gray" },
};
/**
 * Stands for no choice in the two comboboxes; `chosen` turns it back into the empty string that
 * the form holds.
 */
const NONE = "none";

/**
 * The dialog handles neither the text nor its meta, so they aren't part of what it returns.
 */
export type DocumentDetails = Omit<DocumentInput, "html" | "editorMeta">;

interface Props {
  stored: DocumentView | null;
  opening: DocumentDetails;
  companies: CardCompany[];
  /** Set if the list of companies couldn't be loaded. */
  notice: ReactNode;
  /** `hasPicked`: the user has chosen the company here, and not only left it as it was. */
  onSubmit: (details: DocumentDetails, hasPicked: boolean) => Promise<unknown>;
  onClose: () => void;
}

/** What the dialog opens with. `newCompanyId` is a company that was chosen in the editor since the last save. */
export function openingDetails(
  stored: DocumentView | null,
  newCompanyId: string | null,
): DocumentDetails {
  if (!stored) return { title: "", type: "offer", status: "draft", company: newCompanyId };
  const details = detailsOf(stored);
  // The employee of the same company stays.
  if (!newCompanyId || newCompanyId === details.company) return details;
  // The stored employee belongs to the former company, so a switch from A to B drops the employee
  // and keeps the title, type and status.
  return { ...details, company: newCompanyId, employee: null };
}

/**
 * The view carries whole company and employee records, while the input takes only their ids, or
 * null.
 */
export function detailsOf({ title, type, status, company, employee }: DocumentView) {
  return {
    title,
    type,
    status,
    company: company?._id ?? null,
    employee: employee?._id ?? null,
  } satisfies DocumentDetails;
}

/** The choices of a picker. The stored one stays, even if it is no longer listed. */
function choices(noneLabel: string, records: { id?: string; label?: string }[]) {
  // A Map keeps the first position of a repeated id but its last label. So a stored company that
  // is also listed appears once, at the top, under its listed name: A (old name), B, A (new name)
  // becomes A (new name), B.
  const labels = new Map(records.map(({ id, label }) => [id, label]));
  // Records without an id, such as the company of a new document, drop out here. A missing or
  // empty name shows as a dash.
  const named = [...labels].flatMap(([value, label]) =>
    value ? [{ value, label: label || "—" }] : [],
  );
  return [{ value: NONE, label: noneLabel }, ...named];
}

export function SaveDocumentModal({
  stored,
  opening,
  companies,
  notice,
  onSubmit,
  onClose,
}: Props) {
  const t = useT(texts);
  const form = useForm(
    {
      title: opening.title,
      type: opening.type,
      status: opening.status,
      company: opening.company ?? "",
      employee: opening.employee ?? "",
    },
    ({ title }) => ({ title: !title.trim() && t("documentEditor.save.nameRequired") }),
  );
  // Stays true once the company picker has been used, even if the user goes back to the first
  // company.
  const [hasPicked, setPicked] = useState(false);
  const { company, employee } = form.values;
  const employees = useLoad(() => employeesAPI.getByCompany(company), [company], {
    enabled: company !== "",
  });
  // The stored employee is offered only under the stored company, since under another one it would
  // be somebody from elsewhere. No company is an empty string in the form but undefined in
  // `stored`, so the two don't match by accident.
  const storedEmployee = company === stored?.company?._id ? stored.employee : null;
  const chosen = (value: string) => (value === NONE ? "" : value);

  const submit = form.submit(({ title, type, status }) =>
    onSubmit(
      {
        title: title.trim(),
        type,
        status,
        company: company || null,
        employee: employee || null,
      },
      hasPicked,
    ),
  );

  return (
    <Dialog
      title={t("documentEditor.save.title")}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={submit}
      submitLabel={t("common.save")}
    >
      <TextInput label={t("documentEditor.save.name")} required {...form.field("title")} />
      <fieldset>
        <legend className="mb-1.5 text-sm font-medium">{t("documentEditor.save.type")}</legend>
        <div className="grid grid-cols-5 gap-2">
          {DOCUMENT_TYPES.map((type) => {
            const { Icon, color } = TYPE_LOOKS[type];
            return (
              <button
                key={type}
                type="button"
                aria-pressed={type === form.values.type}
                onClick={() => form.set("type", type)}
                className="flex flex-col items-center gap-1.5 rounded-lg border border-line-strong py-2.5 text-sm font-medium ring-accent hover:border-control aria-pressed:border-accent aria-pressed:bg-accent-soft/60 aria-pressed:ring-1"
              >
                <Icon className={`size-5 ${color}`} />
                {t(`documentsModule.page.filters.${type}`)}
              </button>
            );
          })}
        </div>
      </fieldset>
      <FormGrid>
        <CustomSelect
          label={t("documentEditor.save.status")}
          options={DOCUMENT_STATUSES.map((value) => ({
            value,
            label: t(`documentEditor.save.statuses.${value}`),
          }))}
          {...form.field("status")}
        />
        <Combobox
          label={t("documentEditor.save.company")}
          hint={notice}
          options={choices(
            t("documentEditor.save.noCompany"),
            [stored?.company, ...companies].map((one) => ({
              id: one?._id,
              label: one?.companyName,
            })),
          )}
          value={company || NONE}
          onChange={(value) => {
            // Picking the present company again keeps the employee. Another one clears the field,
            // so that the form doesn't pair an employee with a company they weren't chosen for.
            if (chosen(value) !== company) form.set("employee", "");
            form.set("company", chosen(value));
            setPicked(true);
          }}
        />
        <Combobox
          className="col-span-full"
          label={t("documentEditor.save.employee")}
          hint={t(`documentEditor.save.${employees.error ? "employeesFailed" : "employeeHint"}`)}
          disabled={!company}
          options={choices(t("documentEditor.save.noEmployee"), [
            { id: storedEmployee?._id, label: fullName(storedEmployee) },
            ...employeeOptions(employees.data?.data, employee).map(({ value, label }) => {
              return { id: value, label };
            }),
          ])}
          value={employee || NONE}
          onChange={(value) => form.set("employee", chosen(value))}
        />
      </FormGrid>
    </Dialog>
  );
}
