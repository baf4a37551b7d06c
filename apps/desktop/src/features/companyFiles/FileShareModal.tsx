import type { FileShare, StoredFile } from "@quorvex/contracts/file";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Combobox } from "@quorvex/ui/Combobox";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { Form } from "@quorvex/ui/Form";
import { X } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { filesAPI } from "../../shared/api/services/files.ts";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { shareFile, unshareFile } from "../../shared/state/slices/files.ts";
import { texts } from "./texts.ts";

type Props = {
  file: StoredFile;
  onChanged?: (sharedWith: FileShare[]) => void;
  onClose: () => void;
};
type TargetType = "company" | "employee";

/** Offers the employees of the chosen company, or else of the file's own. */
export function FileShareModal({ file, onChanged, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // A list gives only the first entries.
  const record = useLoad(() => filesAPI.get(file._id), [file._id]);
  const [chosen, setChosen] = useState({ company: "", employee: "" });
  const companies = useAllCompanies();
  const employerId = chosen.company || file.company || "";
  const employees = useLoad(() => employeesAPI.getByCompany(employerId), [employerId], {
    enabled: employerId !== "",
  });

  const write = useAction(async (request: () => Promise<{ sharedWith: FileShare[] }>) => {
    const { sharedWith } = await request();
    record.setData((data) => ({ ...data, file: { ...data.file, sharedWith } }));
    onChanged?.(sharedWith);
  });
  async function add(targetType: TargetType) {
    const targets = [{ targetType, targetId: chosen[targetType] }];
    if (await write.attempt(() => dispatch(shareFile({ id: file._id, targets })).unwrap())) {
      setChosen({ company: "", employee: "" });
    }
  }
  const remove = (targetId: string) =>
    write.attempt(() => dispatch(unshareFile({ id: file._id, targetId })).unwrap());

  const choices = [
    {
      type: "company",
      button: "addCompany",
      error: null,
      options: companies.map(({ _id, companyName }) => ({ value: _id, label: companyName ?? "" })),
    },
    {
      type: "employee",
      button: "addEmployee",
      error: employees.error,
      options: employeeOptions(employees.data?.data, chosen.employee),
    },
  ] as const;

  return (
    <Dialog
      title={t("filesModule.share.title")}
      description={file.originalName}
      busy={write.pending}
      onClose={onClose}
      footer={<DialogCancel>{t("common.done")}</DialogCancel>}
    >
      {choices.map(({ type, button, error, options }) => (
        <Form
          key={type}
          isChanged={chosen[type] !== ""}
          onSubmit={() => add(type)}
          className="flex-row items-end gap-2"
        >
          <Combobox
            label={t(`filesModule.share.${type}`)}
            className="min-w-0 flex-1"
            options={options}
            error={serverErrorText(error, t)}
            value={chosen[type]}
            onChange={(id) => setChosen({ ...chosen, [type]: id })}
          />
          <Button
            type="submit"
            className="w-44"
            disabled={!options.some(({ value }) => value === chosen[type]) || write.pending}
          >
            {t(`filesModule.share.${button}`)}
          </Button>
        </Form>
      ))}
      <h3 className="text-sm font-semibold">{t("filesModule.share.current")}</h3>
      <DataView
        data={record.data?.file.sharedWith}
        error={serverErrorText(record.error, t)}
        onRetry={record.reload}
        empty={<p className="text-sm text-muted">{t("filesModule.share.nobody")}</p>}
      >
        {(shares) => (
          <ul className="divide-y rounded-lg border">
            {shares.map(({ targetId, targetName, targetType }) => (
              <li key={targetId} className="flex items-center gap-2 py-1.5 pr-1.5 pl-3">
                <span className="flex-1 truncate">{targetName}</span>
                <Badge>{t(`filesModule.share.types.${targetType}`)}</Badge>
                <IconButton
                  icon={X}
                  size="sm"
                  variant="ghost"
                  label={t("filesModule.share.remove", { name: targetName })}
                  onClick={() => remove(targetId)}
                />
              </li>
            ))}
          </ul>
        )}
      </DataView>
    </Dialog>
  );
}
