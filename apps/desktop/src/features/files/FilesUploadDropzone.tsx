/*
 * Asks for files and, outside the "pool" pool, for the company and employee they belong to, then
 * dispatches one upload for each file. The choice starts from the page's filters and is kept in
 * `FilesUploadDropzone`, while `ContextFields` only displays it and reports changes. `start`
 * checks the typed names first, then asks `uploadPlace` where the files go. If either check fails
 * the dialog stays open.
 */
import { DEFAULT_MAX_UPLOAD_BYTES, type FolderPool } from "@quorvex/contracts/file";
import { Combobox } from "@quorvex/ui/Combobox";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { FormGrid } from "@quorvex/ui/Form";
import { focusUnreadable } from "@quorvex/ui/formState.ts";
import { TriangleAlert, Upload } from "lucide-react";
import { useRef, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { CompanyCombobox } from "../../shared/components/CompanyCombobox.tsx";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { type FileFilters, uploadFile } from "../../shared/state/slices/files.ts";
import { texts } from "./texts.ts";
import { type UploadContext, uploadPlace } from "./uploadPlace.ts";

type Props = {
  pool: FolderPool;
  /** What is open on the page. */
  open: FileFilters;
  onClose: () => void;
};

/** Starts the uploads and closes: `UploadProgressList` shows how they go. */
export function FilesUploadDropzone({ pool, open, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // The filters are copied when the dialog opens; choices made here don't write back to them. An
  // empty string means that nothing is chosen.
  const [context, setContext] = useState({
    companyId: open.companyId ?? "",
    employeeId: open.employeeId ?? "",
  });
  const [isRefused, setRefused] = useState(false);
  // Stays null in the "pool" pool, where the fields aren't rendered.
  const fields = useRef<HTMLDivElement>(null);

  function start(files: File[]) {
    // The files would go to the last choice, not to the name that was typed.
    if (focusUnreadable(fields.current)) return undefined;
    const place = uploadPlace(pool, context, open);
    // The choice isn't enough for this pool. A second dialog says what it needs, and closing that
    // one leaves this dialog and its fields as they were.
    if (!place) return setRefused(true);
    // Not awaited, so the dialog closes at once. Each file has its own action, and one that fails
    // doesn't keep the others from starting.
    for (const file of files) void dispatch(uploadFile({ ...place, file }));
    return onClose();
  }

  return (
    <Dialog
      icon={Upload}
      title={t("filesModule.upload.title")}
      description={t(`filesModule.pools.${pool}`)}
      onClose={onClose}
      footer={<DialogCancel />}
    >
      {pool !== "pool" && (
        <div ref={fields}>
          <ContextFields
            needsEmployee={pool === "payslips"}
            context={context}
            onChange={setContext}
          />
        </div>
      )}
      <FileDrop multiple label={t("filesModule.upload.files")} onFiles={start}>
        {t("filesModule.upload.limit", { size: formatFileSize(DEFAULT_MAX_UPLOAD_BYTES) })}
      </FileDrop>
      {isRefused && pool !== "pool" && (
        <Dialog
          size="sm"
          tone="warning"
          icon={TriangleAlert}
          title={t("filesModule.upload.errors.missingContext")}
          onClose={() => setRefused(false)}
          footer={<DialogCancel>{t("common.back")}</DialogCancel>}
        >
          <p>{t(`filesModule.upload.needs.${pool}`)}</p>
        </Dialog>
      )}
    </Dialog>
  );
}

type FieldsProps = {
  needsEmployee: boolean;
  context: UploadContext;
  onChange: (context: UploadContext) => void;
};

/**
 * Choosing a company empties the employee in the same change, so an employee of the former company
 * can't be sent along with the new one.
 */
function ContextFields({ needsEmployee, context, onChange }: FieldsProps) {
  const t = useT(texts);
  const { companyId, employeeId } = context;
  // Loads again for each chosen company. Without one there is nobody to ask for, so the request is
  // held back and the employee field is disabled.
  const employees = useLoad(() => employeesAPI.getByCompany(companyId), [companyId], {
    enabled: companyId !== "",
  });
  const people = employeeOptions(employees.data?.data, employeeId);
  // The empty value stands for the company as a whole. It is offered only where no employee is
  // needed, so a payslip can't be filed under it.
  const nobody = { value: "", label: t("filesModule.upload.wholeCompany") };
  return (
    <FormGrid>
      <CompanyCombobox
        required
        label={t("filesModule.upload.company")}
        value={companyId}
        onChange={(id) => onChange({ companyId: id, employeeId: "" })}
      />
      <Combobox
        label={t("filesModule.upload.employee")}
        required={needsEmployee}
        disabled={companyId === ""}
        options={needsEmployee ? people : [nobody, ...people]}
        error={serverErrorText(employees.error, t)}
        value={employeeId}
        onChange={(id) => onChange({ companyId, employeeId: id })}
      />
    </FormGrid>
  );
}
