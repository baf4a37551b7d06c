/*
 * Loads a company with its employees and hosts the list together with the dialogs that can be
 * opened from it. Two states drive the dialogs: one for those that concern the company, one for an
 * action chosen on a single row. Row actions arrive in `act`, which navigates, hands over to the
 * P45 hook or opens a `RowDialog`. Changes made in the dialogs come back as a call of `reload`,
 * which refreshes the data for the whole page.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { ArchiveRestore, Banknote, FileUp, Plus, Smartphone, Users } from "lucide-react";
import { lazy, Suspense, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useCompanyVisit } from "../../shared/hooks/useCompanyVisit.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useReloadOnRemovalDecision } from "../../shared/realtime/removalDecisions.ts";
import { BulkInviteModal } from "../employeeForms/BulkInviteModal.tsx";
import { CreateEmployeeModal } from "../employeeForms/CreateEmployeeModal.tsx";
import { EmployeeImportWizard } from "../employeeImport/EmployeeImportWizard.tsx";
import { ApplyRequest } from "./ApplyRequest.tsx";
import { type EmployeeRow, hasStatus } from "./employeeList.ts";
import { EmployeeTable } from "./EmployeeTable.tsx";
import type { RowAction } from "./EmployeeMenu.tsx";
import { RowDialog } from "./RowDialog.tsx";
import { texts } from "./texts.ts";
import { useP45Actions } from "./useP45Actions.tsx";

/**
 * `lazy` expects a module with a default export, so the named one is wrapped. The code of the
 * dialog is fetched when it is first rendered.
 */
const BackupFileDialog = lazy(async () => ({
  default: (await import("../backupReader/BackupFileDialog.tsx")).BackupFileDialog,
}));

/** The list names the company only; the health check needs its whole record. */
async function loadStaff(companyId: string) {
  // Both requests run at the same time, and if either fails the whole load fails, so the page
  // never has employees without their company.
  const [employees, company] = await Promise.all([
    employeesAPI.getByCompany(companyId),
    companiesAPI.getById(companyId),
  ]);
  return { employees: employees.data, company: company.data };
}

export default function EmployeesPage() {
  const t = useT(texts);
  const navigate = useNavigate();
  // An absent route parameter becomes an empty string, which keeps the type a plain string for the
  // calls below.
  const { companyId = "" } = useParams();
  // The company id is the dependency: moving to another company's page has to load that company's
  // staff.
  const { data, error, reload } = useLoad(() => loadStaff(companyId), [companyId]);
  useReloadOnRemovalDecision(reload);
  // The id is taken from the loaded record, not from the route, so it is undefined until the
  // company has been loaded.
  useCompanyVisit(data?.company._id);
  // A single value, so at most one of these four dialogs is open at a time; undefined means none.
  const [dialog, setDialog] = useState<"create" | "import" | "invite" | "backup">();
  // Holds the row as it was when its menu item was clicked. A reload behind an open dialog
  // replaces the list but not this object.
  const [chosen, setChosen] = useState<{ employee: EmployeeRow; action: RowAction }>();
  const p45 = useP45Actions();
  // Counts active employees only, and the badge is hidden at 0, so it may be lower than the number
  // of rows in the table: 12 rows with 3 inactive ones would show 9.
  const count = data?.employees.filter((row) => hasStatus(row, "active")).length ?? 0;
  const close = () => setDialog(undefined);

  // Viewing is a route of its own and the P45 actions bring their own dialogs through
  // `p45.dialogs`. Whatever is left goes to `RowDialog`, which renders nothing for these two
  // kinds, so they must be caught here first.
  function act(employee: EmployeeRow, action: RowAction) {
    if (action.kind === "view") void navigate(`/employee/${employee._id}`);
    else if (action.kind === "p45") p45.run(employee, action.action);
    else setChosen({ employee, action });
  }

  // The create dialog reports nothing but its closing, so the list is reloaded each time, even
  // when nobody was added.
  function closeCreate() {
    close();
    reload();
  }

  // The bulk invite is disabled until the data is there because it works on the loaded employees;
  // creating, importing and the backup reader need no more than the route's id or nothing at all.
  // `Suspense` has no fallback, so nothing shows while the backup dialog's code loads. A
  // `RowDialog` needs both a chosen row and the company record. `DataView` passes the loaded
  // employees and company on to the table under the same names.
  return (
    <Page>
      <PageHeader
        title={t("employees.title")}
        description={data?.company.companyName}
        back={{ label: t("employees.backToCompanies"), onClick: () => navigate("/companies") }}
        meta={count > 0 && <Badge>{t("employees.count", { count })}</Badge>}
        actions={
          <>
            <Menu label={t("employees.more")}>
              <MenuItem icon={Smartphone} disabled={!data} onClick={() => setDialog("invite")}>
                {t("employees.bulkInvite")}
              </MenuItem>
              <MenuItem icon={FileUp} onClick={() => setDialog("import")}>
                {t("employees.import")}
              </MenuItem>
              <MenuItem icon={ArchiveRestore} onClick={() => setDialog("backup")}>
                {t("employees.pbuProcessorTitle")}
              </MenuItem>
            </Menu>
            <Button icon={Banknote} onClick={() => void navigate(`/payroll/${companyId}`)}>
              {t("employees.payroll")}
            </Button>
            <Button variant="primary" icon={Plus} onClick={() => setDialog("create")}>
              {t("employees.add")}
            </Button>
          </>
        }
      />
      <ApplyRequest companyId={companyId} employees={data?.employees} onChanged={reload} />
      <DataView
        data={data}
        error={serverErrorText(error, t, t("slices.employees.listFailed"))}
        onRetry={reload}
        isEmpty={({ employees }) => employees.length === 0}
        empty={
          <Card>
            <EmptyState
              icon={Users}
              title={t("employees.emptyTitle")}
              description={t("employees.emptyText")}
              action={
                <>
                  <Button icon={Plus} onClick={() => setDialog("create")}>
                    {t("employees.addFirst")}
                  </Button>
                  <Button icon={FileUp} onClick={() => setDialog("import")}>
                    {t("employees.import")}
                  </Button>
                </>
              }
            />
          </Card>
        }
      >
        {(staff) => <EmployeeTable {...staff} onAction={act} />}
      </DataView>

      {dialog === "create" && <CreateEmployeeModal companyId={companyId} onClose={closeCreate} />}
      {dialog === "invite" && (
        <BulkInviteModal
          companyId={companyId}
          employees={data?.employees ?? []}
          onDone={reload}
          onClose={close}
        />
      )}
      <Suspense>{dialog === "backup" && <BackupFileDialog onClose={close} />}</Suspense>
      {chosen && data && (
        <RowDialog
          {...chosen}
          company={data.company}
          onChanged={reload}
          onClose={() => setChosen(undefined)}
        />
      )}
      {dialog === "import" && (
        <EmployeeImportWizard companyId={companyId} onImported={reload} onClose={close} />
      )}
      {p45.dialogs}
    </Page>
  );
}
