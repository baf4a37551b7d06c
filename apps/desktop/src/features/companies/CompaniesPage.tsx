/*
 * Shows the companies page by page, with a search, a status filter and the ways to create, import
 * and export. The typed text settles first, and then forms the query together with status and
 * page; `useCompanyList` loads it and keeps the page number valid. Cards, dialogs and retry
 * buttons share the list's `reload`, so a change made in one of them is read back from the server.
 * One `dialog` state decides between the create form and the import, so the two can't be open
 * together.
 */
import type { CompanyStatus } from "@quorvex/contracts/company";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState, FailedState } from "@quorvex/ui/EmptyState";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { Page, PageHeader, Toolbar } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { SearchInput } from "@quorvex/ui/TextInput";
import { ArrowDownUp, Building2, Download, Plus, Search, Upload } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useOpenNew } from "../../shared/hooks/useOpenNew.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { canAccessMenu } from "../../shared/navigation/access.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { fetchCompanies } from "../../shared/state/slices/companies.ts";
import { CompanyCard } from "./card/CompanyCard.tsx";
import { CompanyImportWizard } from "./importExport/CompanyImportWizard.tsx";
import { EXPORT_FORMATS, exportCompanies } from "./importExport/exports.ts";
import { texts } from "./texts.ts";
import { UnauthorisedDialog } from "./UnauthorisedDialog.tsx";
import { CreateCompanyModal } from "./wizard/CompanyWizards.tsx";

const PAGE_SIZE = 12;
const GRID = "grid gap-5 @2xl:grid-cols-2 @5xl:grid-cols-3";
/**
 * Each value is also the end of a text key, as in `companies.status.active`, so a new status needs
 * its text too.
 */
const STATUSES = ["active", "inactive"] as const;

/** A file format stands for the import from that format. */
type PageDialog = "create" | "CSV" | "Excel";

/**
 * Keeps the page number together with the filter it was chosen for. On page 4 of the active
 * companies, a new search no longer matches the stored filter, so `page` is 1 in that very render
 * and page 4 of the new result is never asked for.
 */
function useCompanyList(search: string, status: CompanyStatus) {
  const dispatch = useAppDispatch();
  // Joins both parts into one string that can be compared by value. A status holds no space, so
  // two different pairs can't give the same string.
  const filter = `${status} ${search}`;
  const [turned, setTurned] = useState({ filter, page: 1 });
  const page = turned.filter === filter ? turned.page : 1;
  const turnTo = (number: number) => setTurned({ filter, page: number });
  const query = { page, limit: PAGE_SIZE, search, status };
  const list = useLoad(() => dispatch(fetchCompanies(query)).unwrap(), [status], { view: query });
  // True when a page past the first comes back empty, for example after the last company on it was
  // removed. While a fetch runs the data may still be that of another query, so nothing is
  // concluded from it.
  const isPastEnd = page > 1 && !list.isFetching && list.data?.companies.length === 0;
  // Sets state during render, which makes React render again at once; it ends because the next
  // pass has the current filter and a lower page. Page 5 with no rows and 2 pages in total goes to
  // min(4, 2) = 2. After a filter change `page` is already 1, so min(0, …) is raised to 1, as it
  // also is when there are no pages.
  if (isPastEnd || turned.filter !== filter)
    turnTo(Math.max(1, Math.min(page - 1, list.data?.pagination.totalPages ?? 1)));
  return { list, page, turnTo };
}

export default function CompaniesPage() {
  const t = useT(texts);
  const canCreate = canAccessMenu(useUser()?.type, "createCompany");
  // `useOpenNew` stands first because it is a hook and must run at every render; after `canCreate
  // &&` it could be skipped. The result counts only at the first render, as the initial state.
  const [dialog, setDialog] = useState<PageDialog | null>(
    useOpenNew() && canCreate ? "create" : null,
  );
  const [typed, setTyped] = useState("");
  const [status, setStatus] = useState<CompanyStatus>("active");
  // Trimmed before it settles, so a space at either end doesn't count as a new search.
  const search = useSettled(typed.trim());
  const { list, page, turnTo } = useCompanyList(search, status);
  const close = () => setDialog(null);
  // False without the right to create, which React renders as nothing, so the header and the empty
  // view can both use it unchecked.
  const createButton = canCreate && (
    <Button variant="primary" icon={Plus} onClick={() => setDialog("create")}>
      {t("companies.addNew.button")}
    </Button>
  );

  // The search is tested first: with one typed, an empty result means only that nothing matches,
  // not that there are no companies.
  function emptyView() {
    if (search) return <EmptyState icon={Search} title={t("companies.noMatch")} />;
    if (status === "inactive")
      return <EmptyState icon={Building2} title={t("companies.noInactive")} />;
    // Whoever can't create a company reads the `unassigned` text instead, and gets no button with
    // it.
    const description = `${t("companies.empty.subtitle")} ${t(canCreate ? "companies.empty.description" : "companies.empty.unassigned")}`;
    return (
      <EmptyState
        icon={Building2}
        title={t("companies.noCompanies")}
        description={description}
        action={createButton}
      />
    );
  }

  // The page buttons sit below the cards, so a reader would otherwise start the new page at its
  // end. The scrolling isn't in `turnTo`, because that is also called during render.
  function changePage(number: number) {
    turnTo(number);
    document.querySelector("main")?.scrollTo({ top: 0 });
  }

  // The dialogs stand outside the choice between failure and list, so they show over either. A 401
  // adds the sign-out dialog to the page, and any `dialog` value other than "create" is the format
  // handed to the import wizard.
  return (
    <Page>
      <PageHeader
        title={t("companies.title")}
        description={t("companies.description")}
        meta={list.data && <Badge>{formatNumber(list.data.pagination.totalCompanies)}</Badge>}
        actions={
          <>
            <ImportExportMenu onImport={setDialog} />
            {createButton}
          </>
        }
      />
      <Toolbar>
        <SearchInput
          label={t("companies.search")}
          className="w-72"
          value={typed}
          onChange={setTyped}
        />
        <SegmentedControl
          label={t("companies.status.label")}
          options={STATUSES.map((value) => ({ value, label: t(`companies.status.${value}`) }))}
          value={status}
          onChange={setStatus}
        />
      </Toolbar>
      {list.status === "failed" ? (
        <Card>
          <FailedState
            title={t("companies.fetchError")}
            message={`${serverErrorText(list.error, t, "")} ${t("companies.error.description")}`}
            onRetry={list.reload}
          />
        </Card>
      ) : (
        <DataView
          data={list.data?.companies}
          loading={list.isFetching}
          error={serverErrorText(list.error, t)}
          onRetry={list.reload}
          empty={<Card>{emptyView()}</Card>}
          skeleton={
            <div className={GRID}>
              {[1, 2, 3].map((card) => (
                <Skeleton key={card} className="h-76 rounded-xl" />
              ))}
            </div>
          }
        >
          {(companies) => (
            <>
              <div className={GRID}>
                {companies.map((company) => (
                  <CompanyCard key={company._id} company={company} onChanged={list.reload} />
                ))}
              </div>
              <Pagination
                numbered
                currentPage={page}
                pageSize={PAGE_SIZE}
                totalItems={list.data?.pagination.totalCompanies}
                loading={list.isFetching}
                onPageChange={changePage}
              />
            </>
          )}
        </DataView>
      )}
      {list.error?.statusCode === 401 && <UnauthorisedDialog />}
      {dialog === "create" && <CreateCompanyModal onSaved={list.reload} onClose={close} />}
      {dialog && dialog !== "create" && (
        <CompanyImportWizard format={dialog} onImported={list.reload} onClose={close} />
      )}
    </Page>
  );
}

/**
 * Two rights apply: `importExportCompanies` shows the menu with its exports, and `importCompanies`
 * adds the imports. Both groups come from `EXPORT_FORMATS`, so a format added there is offered for
 * import too. An export runs at once, while an import only passes its format up, which opens the
 * wizard.
 */
function ImportExportMenu({ onImport }: { onImport: (format: PageDialog) => void }) {
  const t = useT(texts);
  const userType = useUser()?.type;
  if (!canAccessMenu(userType, "importExportCompanies")) return null;
  return (
    <Menu trigger={<Button icon={ArrowDownUp}>{t("companiesPage.importExport")}</Button>}>
      {canAccessMenu(userType, "importCompanies") &&
        EXPORT_FORMATS.map(([, format]) => (
          <MenuItem key={format} icon={Upload} onClick={() => onImport(format)}>
            {t("companiesPage.importFrom", { format })}
          </MenuItem>
        ))}
      {EXPORT_FORMATS.map(([extension, format]) => (
        <MenuItem key={extension} icon={Download} onClick={() => exportCompanies(extension, t)}>
          {t("companiesPage.exportTo", { format })}
        </MenuItem>
      ))}
    </Menu>
  );
}
