/*
 * Lays out the files page: pool tabs, a side panel with folders or companies, the list of files,
 * and the upload dialog with its progress. The filters in the store decide what is shown, and the
 * tabs, the side panel and the folder navigator change the page by dispatching to them. One
 * `useFilesList` result is handed down to whatever moves, deletes or pages files. `isForeign`
 * marks a colleague's open folder and takes away the upload button, shows a banner and changes the
 * text of an empty list.
 */
import { FOLDER_POOLS, type FolderPool } from "@quorvex/contracts/file";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { Tabs } from "@quorvex/ui/Tabs";
import { FolderOpen, Search, Upload } from "lucide-react";
import { useEffect, useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  fetchStats,
  resetFilters,
  selectFilesFilters,
  selectFilesStats,
  setFilter,
} from "../../shared/state/slices/files.ts";
import { FolderNavigator } from "../companyFiles/FolderNavigator.tsx";
import { OthersFiles } from "../companyFiles/OthersFiles.tsx";
import { useMayChange } from "../companyFiles/ownership.ts";
import { CompanyTree } from "./CompanyTree.tsx";
import { FilesFilterBar } from "./FilesFilterBar.tsx";
import { FilesFoldersPanel } from "./FilesFoldersPanel.tsx";
import { FilesTable } from "./FilesTable.tsx";
import { FilesUploadDropzone } from "./FilesUploadDropzone.tsx";
import { StorageQuotaBar } from "./StorageQuotaBar.tsx";
import { texts } from "./texts.ts";
import { UploadProgressList } from "./UploadProgressList.tsx";
import { FILES_PER_PAGE, type FilesList, useFilesList } from "./useFilesList.ts";

/**
 * `CompanyTree` is keyed by pool, so switching between two pools that both show it mounts it anew
 * and drops its local state.
 */
export default function FilesPage() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const filters = useAppSelector(selectFilesFilters);
  const stats = useAppSelector(selectFilesStats);
  // Called once and passed on, so that a move from the side panel and a deletion in the table act
  // on the same list.
  const list = useFilesList();
  const isMember = useUser()?.type === "team";
  const [isChoosing, setChoosing] = useState(false);
  // `void` makes the effect return undefined. React would otherwise take the returned promise for
  // a cleanup function.
  useEffect(() => void dispatch(fetchStats()), [dispatch]);

  const { companyId, folderId } = filters;
  const mayChange = useMayChange();
  const generalFolders = useAppSelector((state) => state.fileFolders.items);
  /** A company's open folder, if a colleague made it. */
  const [foreignId, setForeignId] = useState<string>();
  // General folders are judged by their record in the store, a company's folder by the id noted in
  // `onOpen` below. Without the `Boolean` check, an undefined `folderId` would equal an undefined
  // `foreignId` and a page with no open folder would count as foreign. A noted id left over from
  // another folder does no harm, as it no longer equals `folderId`.
  const isForeign =
    (Boolean(folderId) && folderId === foreignId) ||
    generalFolders.some((folder) => folder._id === folderId && !mayChange(folder));
  // A value in the filters that isn't one of the offered pools falls back to "pool", and the
  // result has the narrow type that the tabs need.
  const pool = FOLDER_POOLS.find((offered) => offered === filters.pool) ?? "pool";
  // The pool is set after the reset, so the reset can't undo it.
  function openPool(next: FolderPool) {
    dispatch(resetFilters());
    dispatch(setFilter({ pool: next }));
  }

  return (
    <Page className="grow">
      <PageHeader
        title={t("filesModule.pageTitle")}
        description={t(`filesModule.${isMember ? "memberDescription" : "description"}`)}
        actions={
          !isForeign && (
            <Button variant="primary" icon={Upload} onClick={() => setChoosing(true)}>
              {t("filesModule.upload.title")}
            </Button>
          )
        }
      />
      <Tabs
        label={t("filesModule.pools.label")}
        tabs={FOLDER_POOLS.map((value) => ({ value, label: t(`filesModule.pools.${value}`) }))}
        value={pool}
        onChange={openPool}
      >
        <div className="grid items-start gap-5 @3xl:grid-cols-[17rem_minmax(0,1fr)]">
          <div className="flex min-w-0 flex-col gap-5">
            {pool === "pool" ? <FilesFoldersPanel list={list} /> : <CompanyTree key={pool} />}
            <StorageQuotaBar stats={stats} />
          </div>
          <div className="flex min-w-0 flex-col gap-4">
            {companyId && folderId && (
              <FolderNavigator
                pool={pool}
                company={companyId}
                folderId={folderId}
                refreshKey={list.changes}
                onOpen={(id, takesFiles) => {
                  dispatch(setFilter({ folderId: id }));
                  // Opening a folder that takes files clears the note; any other folder's id is
                  // kept, which makes `isForeign` true for it.
                  setForeignId(takesFiles ? undefined : id);
                }}
                onDropFile={list.move}
                onFolderDeleted={list.refresh}
              />
            )}
            {isForeign && <Banner>{t("serverErrors.FOLDER_NOT_YOURS")}</Banner>}
            <ListCard pool={pool} list={list} isForeign={isForeign} />
          </div>
        </div>
      </Tabs>
      {isChoosing && (
        <FilesUploadDropzone pool={pool} open={filters} onClose={() => setChoosing(false)} />
      )}
      <UploadProgressList />
    </Page>
  );
}

type ListProps = { pool: FolderPool; list: FilesList; isForeign: boolean };

function ListCard({ pool, list, isForeign }: ListProps) {
  const t = useT(texts);
  const ofFolder = isForeign ? (
    <OthersFiles pool={pool} />
  ) : (
    <EmptyState
      icon={FolderOpen}
      title={t("filesModule.emptyTitle")}
      description={t("filesModule.emptyText")}
    />
  );
  // A search comes first: without a hit it says so even in a colleague's folder, where
  // `OthersFiles` would otherwise stand.
  const empty = list.isSearching ? (
    <EmptyState icon={Search} title={t("filesModule.noMatch")} />
  ) : (
    ofFolder
  );
  // Exactly `FILES_PER_PAGE` files fit on one page and get no pager; one more brings it. Until
  // files have loaded there is none either.
  const pager = list.files && list.total > FILES_PER_PAGE && (
    <Pagination
      numbered
      currentPage={list.page}
      totalItems={list.total}
      pageSize={FILES_PER_PAGE}
      loading={list.isFetching}
      onPageChange={list.turnTo}
    />
  );
  return (
    <Card flush actions={<FilesFilterBar />} footer={pager}>
      <DataView
        data={list.files}
        loading={list.isFetching}
        error={serverErrorText(list.error, t)}
        onRetry={list.refresh}
        empty={empty}
      >
        {(files) => <FilesTable pool={pool} files={files} list={list} />}
      </DataView>
    </Card>
  );
}
