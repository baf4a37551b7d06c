import { containsText } from "@quorvex/rules/text/search";
import { CountBadge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Scroller } from "@quorvex/ui/Scroller";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { SearchInput } from "@quorvex/ui/TextInput";
import { ChevronDown, ChevronRight, User, X } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { selectFilesFilters, setFilter } from "../../shared/state/slices/files.ts";
import { ROOT } from "../companyFiles/FolderPath.tsx";
import { SidebarNote, SidebarRow } from "./SidebarRow.tsx";
import { texts } from "./texts.ts";

const MOST_EMPLOYEES_WITHOUT_SEARCH = 5;

/** Filters the list by company and employee. */
export function CompanyTree() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { companyId, employeeId } = useAppSelector(selectFilesFilters);
  const { companies, notice } = useAllCompanies();
  const [search, setSearch] = useState("");
  const [isCollapsed, setCollapsed] = useState(false);
  const matches = companies.filter(({ companyName = "" }) => containsText(companyName, search));
  const expandedId = isCollapsed ? undefined : companyId;

  function toggle(id: string) {
    setCollapsed(id === expandedId);
    if (id !== expandedId) dispatch(setFilter({ companyId: id, employeeId: "", folderId: ROOT }));
  }
  const clear = () => dispatch(setFilter({ companyId: "", employeeId: "", folderId: "" }));

  return (
    <Card
      flush
      title={t("filesModule.sidebar.companies")}
      actions={<CountBadge tone="neutral" count={matches.length} />}
    >
      <div className="flex flex-col gap-2 p-2 pb-0">
        <SearchInput
          size="sm"
          label={t("filesModule.sidebar.searchCompanies")}
          value={search}
          onChange={setSearch}
        />
        {(companyId || employeeId) && (
          <Button size="sm" variant="ghost" icon={X} className="justify-start" onClick={clear}>
            {t("filesModule.sidebar.clearFilter")}
          </Button>
        )}
      </div>
      <Scroller className="max-h-44 p-2 @3xl:max-h-[55vh]">
        {notice}
        {matches.length === 0 && !(notice && companies.length === 0) && (
          <SidebarNote>
            {t(`filesModule.sidebar.${companies.length === 0 ? "noCompanies" : "noSearchResult"}`)}
          </SidebarNote>
        )}
        <ul>
          {matches.map(({ _id, companyName = "" }) => (
            <li key={_id}>
              <SidebarRow
                name={companyName}
                icon={
                  _id === expandedId ? <ChevronDown /> : <ChevronRight className="text-subtle" />
                }
                isActive={_id === companyId && !employeeId}
                isExpanded={_id === expandedId}
                onClick={() => toggle(_id)}
              />
              {_id === expandedId && <EmployeeBranch companyId={_id} />}
            </li>
          ))}
        </ul>
      </Scroller>
    </Card>
  );
}

function EmployeeBranch({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { employeeId } = useAppSelector(selectFilesFilters);
  const load = useLoad(async () => (await employeesAPI.getByCompany(companyId)).data, [companyId]);
  const [search, setSearch] = useState("");
  const matches = (load.data ?? []).filter(({ firstName, lastName, email }) =>
    containsText([firstName, lastName, email].join(" "), search),
  );
  return (
    <div className="my-1 ml-4 border-l pl-1.5">
      <DataView
        data={load.data}
        error={serverErrorText(load.error, t)}
        onRetry={load.reload}
        skeleton={<SkeletonRows rows={2} />}
        empty={<SidebarNote>{t("filesModule.sidebar.noEmployees")}</SidebarNote>}
      >
        {(employees) => (
          <>
            {employees.length > MOST_EMPLOYEES_WITHOUT_SEARCH && (
              <SearchInput
                size="sm"
                className="mb-1"
                label={t("filesModule.sidebar.searchEmployees")}
                value={search}
                onChange={setSearch}
              />
            )}
            {matches.length === 0 && (
              <SidebarNote>{t("filesModule.sidebar.noSearchResult")}</SidebarNote>
            )}
            {matches.map((employee) => (
              <SidebarRow
                key={employee._id}
                name={fullName(employee)}
                icon={<User className="text-subtle" />}
                isActive={employee._id === employeeId}
                // An employee's files are listed whichever folder they are in.
                onClick={() => dispatch(setFilter({ employeeId: employee._id, folderId: "" }))}
              />
            ))}
          </>
        )}
      </DataView>
    </div>
  );
}
