/*
 * Shows whom a file is shared with and lets the user add or remove entries. The file's record is
 * loaded for the present shares, while up to three pickers, for a colleague, a company and an
 * employee, each submit one target. Adding and removing both go through `write`, which puts the
 * returned shares into the loaded record and tells the caller. The three picks live in one state,
 * because the chosen company decides whose employees are offered.
 */
import type { FileShare, StoredFile } from "@quorvex/contracts/file";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Combobox } from "@quorvex/ui/Combobox";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FieldError } from "@quorvex/ui/Field";
import { Form } from "@quorvex/ui/Form";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { X } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { filesAPI } from "../../shared/api/services/files.ts";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { employeeOptions } from "../../shared/formats/employeeOptions.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { shareFile, unshareFile } from "../../shared/state/slices/files.ts";
import { texts } from "./texts.ts";

type Props = {
  file: StoredFile;
  onChanged: () => void;
  onClose: () => void;
};
type TargetType = "team" | "company" | "employee";

/**
 * The keys are the target types, so `chosen[type]` works for each picker. An empty string means
 * that nothing is picked.
 */
const NOBODY = { team: "", company: "", employee: "" };

/**
 * Only a colleague gets the file by a share; a company or an employee is noted with it. Offers the employees of the
 * chosen company, or else of the file's own.
 */
export function FileShareModal({ file, onChanged, onClose }: Props) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // A list gives only the first entries.
  const record = useLoad(() => filesAPI.get(file._id), [file._id]);
  const [chosen, setChosen] = useState(NOBODY);
  const user = useUser();
  // Serves two purposes: the options of the colleague picker, and in `nameOf` the names for shares
  // that already exist. The second uses the unfiltered list, so the user's own name can be found
  // too.
  const people = useLoad(async () => (await tasksAPI.assignableUsers()).data, []);
  // The account owner sees every file.
  const colleagues = (people.data ?? []).filter(
    ({ userId, userType }) => userType === "team" && userId !== user?._id,
  );
  // A failed load counts as having colleagues, so the picker stays and can show the error below
  // it. After a successful load that leaves nobody to choose, the picker is dropped.
  const hasColleagues = colleagues.length > 0 || people.error !== null;
  const { companies, notice } = useAllCompanies();
  // `||` is needed instead of `??`, because an unpicked company is an empty string. For a file of
  // company "c1" the employees of "c1" are offered, and after picking "c2" those of "c2". With
  // neither company the id is empty and the load below is switched off.
  const employerId = chosen.company || file.company || "";
  const employees = useLoad(() => employeesAPI.getByCompany(employerId), [employerId], {
    enabled: employerId !== "",
  });

  // The returned `sharedWith` replaces the list in the loaded record, so the dialog is up to date
  // without loading the file again. If the request rejects, neither the record nor the caller's
  // list is touched. The pending state also marks the dialog as busy and disables the add buttons.
  const write = useAction(async (request: () => Promise<{ sharedWith: FileShare[] }>) => {
    const { sharedWith } = await request();
    record.setData((data) => ({ ...data, file: { ...data.file, sharedWith } }));
    onChanged();
  });
  // `unwrap` makes a rejected thunk throw. Without it the dispatch would resolve even after a
  // failed request, `attempt` would take that for success, and the pick would be cleared.
  async function add(targetType: TargetType) {
    const targets = [{ targetType, targetId: chosen[targetType] }];
    if (await write.attempt(() => dispatch(shareFile({ id: file._id, targets })).unwrap())) {
      // Adding a colleague clears only that pick. Adding a company or an employee clears both of
      // those and keeps the colleague: with "t1", "c1" and "e1" picked, adding "e1" leaves just
      // "t1", and the employee options go back to the file's own company. The updater form is used
      // because the picks may have changed while the request ran.
      setChosen((held) =>
        targetType === "team" ? { ...held, team: "" } : { ...NOBODY, team: held.team },
      );
    }
  }
  // The target's id is enough to name the share; its type isn't sent. The same id is the key of
  // the share's row in the list.
  const remove = (targetId: string) =>
    write.attempt(() => dispatch(unshareFile({ id: file._id, targetId })).unwrap());

  /** A member's share is stored with the e-mail address. */
  const nameOf = (id: string) => people.data?.find(({ userId }) => userId === id)?.userName;
  // Kept apart from the other choices because it may be left out. `as const` keeps `type` and
  // `button` as literals, from which the typed text keys and the index into `chosen` are built.
  const ofColleague = {
    type: "team",
    button: "addTeam",
    error: people.error,
    options: colleagues.map(({ userId, userName }) => ({ value: userId, label: userName })),
  } as const;
  // The order here is the order on screen. Each entry carries the error of its own load, so one
  // failed list doesn't hide the other pickers. The company entry has none, since
  // `useAllCompanies` supplies a ready `notice` that is shown below that picker.
  const choices = [
    ...(hasColleagues ? [ofColleague] : []),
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

  // The pickers wait until `people` has loaded, because only then is it known whether the
  // colleague picker belongs among them. The present shares don't wait for this and have a loading
  // and error state of their own.
  return (
    <Dialog
      title={t("filesModule.share.title")}
      description={file.originalName}
      busy={write.pending}
      onClose={onClose}
      footer={<DialogCancel>{t("common.done")}</DialogCancel>}
    >
      {people.isFetching && <SkeletonRows rows={2} />}
      {!people.isFetching &&
        choices.map(({ type, button, error, options }) => (
          <div key={type} className="flex flex-col gap-1.5">
            <Form
              isChanged={chosen[type] !== ""}
              onSubmit={() => add(type)}
              className="flex-row items-end gap-2"
            >
              <Combobox
                label={t(`filesModule.share.${type}`)}
                className="min-w-0 flex-1"
                options={options}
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
            {error && <FieldError>{serverErrorText(error, t)}</FieldError>}
            {type === "team" && (
              <p className="text-xs text-muted">{t("filesModule.share.teamHint")}</p>
            )}
            {type === "company" && notice}
          </div>
        ))}
      <div>
        <h3 className="text-sm font-semibold">{t("filesModule.share.current")}</h3>
        <p className="mt-1 text-xs text-muted">{t("filesModule.share.noted")}</p>
      </div>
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
                <span className="flex-1 truncate">{nameOf(targetId) ?? targetName}</span>
                <Badge>{t(`filesModule.share.types.${targetType}`)}</Badge>
                <IconButton
                  icon={X}
                  size="sm"
                  variant="ghost"
                  label={t("filesModule.share.remove", { name: nameOf(targetId) ?? targetName })}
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
