/*
 * Puts together the document library: a header, the folder cards, a toolbar, the documents in a
 * grid or table, a pager and at most one open dialog. Search, filters, paging and the open folder
 * live in the list from useDocumentList, which is handed down to the parts that read or change it.
 * A menu choice is stored as an action and an id, and the dialog is rendered from that pair.
 * Changes made in the dialog come back through refreshFolders.
 */
import type { DocumentSummary } from "@quorvex/contracts/api/documents";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { FileText, FolderOpen, Plus, Search } from "lucide-react";
import { useState } from "react";
import { useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchFolders } from "../../shared/state/slices/folders.ts";
import { useMayChange } from "../companyFiles/ownership.ts";
import { type DocumentAction, DocumentDialog } from "./DocumentDialog.tsx";
import { DocumentMenu } from "./DocumentMenu.tsx";
import { DocumentsPager, DocumentsToolbar } from "./DocumentsToolbar.tsx";
import { DocumentGrid, DocumentTable } from "./DocumentViews.tsx";
import { FolderBadge, FolderCard } from "./FolderCard.tsx";
import { FolderMenu } from "./FolderMenu.tsx";
import { ScopeMenu } from "./ScopeMenu.tsx";
import type { MemberOption } from "./teamShares.ts";
import { texts } from "./texts.ts";
import { type DocumentList, useDocumentList } from "./useDocumentList.ts";
import { useMembers } from "./useMembers.ts";

export { documentsLoader as loader } from "../../shared/state/loaders.ts";

/**
 * Opening a folder keeps the user on this page: the folder cards disappear, the header changes and
 * the same list component goes on showing the documents.
 */
export default function DocumentsPage() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const list = useDocumentList();
  const members = useMembers(list.isOwner);
  const folders = useAppSelector((state) => state.folders.items);
  // The cards read the folders from the store; this load contributes its error and the means to
  // try again. unwrap is needed for the error, since a dispatched thunk does not reject by itself.
  const folderLoad = useLoad(() => dispatch(fetchFolders()).unwrap(), []);
  // Holds the id and not the document, so that an open dialog gets the current entry after a
  // reload. If the document is no longer in list.documents, the lookup below finds nothing and the
  // dialog is not rendered.
  const [open, setOpen] = useState<{ action: DocumentAction; id: string }>();
  const openDocument = list.documents?.find(({ _id }) => _id === open?.id);

  // The folder cards show document counts, so they are reloaded each time. The document list
  // depends on filing only while a folder is open, and is left alone otherwise.
  function refreshFolders() {
    folderLoad.reload();
    if (list.folder) void list.reload();
  }
  // The layouts call this for each document, which ties the chosen action to that document's id.
  const menuOf = (document: DocumentSummary) => (
    <DocumentMenu
      document={document}
      list={list}
      onAction={(action) => setOpen({ action, id: document._id })}
    />
  );
  // Both candidates are components defined at module level, so their identity is stable between
  // renders. Any layout value other than "grid" gives the table.
  const Layout = list.layout === "grid" ? DocumentGrid : DocumentTable;

  // The documents' DataView gets undefined until list.documents exists, and the rows from then on,
  // which keeps "not loaded" apart from "nothing to show". The pager looks at list.documents
  // instead of the rows, so it stays when documents are loaded but no row matches.
  return (
    <Page>
      <Header list={list} members={members} />
      {!list.folder && (
        <DataView
          data={folders}
          error={serverErrorText(folderLoad.error, t)}
          onRetry={folderLoad.reload}
        >
          {() => (
            <nav
              aria-label={t("documentsModule.sharedLibrary.title")}
              className="grid grid-cols-[repeat(auto-fill,minmax(14rem,1fr))] gap-3 empty:hidden"
            >
              {folders.map((folder) => (
                <FolderCard key={folder._id} folder={folder} onOpen={list.openFolder} />
              ))}
            </nav>
          )}
        </DataView>
      )}
      <DocumentsToolbar list={list} />
      <DataView
        data={list.documents && list.rows}
        error={serverErrorText(list.failure, t)}
        onRetry={list.reload}
        empty={
          <Card>
            <NoDocuments list={list} />
          </Card>
        }
      >
        {(rows) => <Layout documents={rows} menuOf={menuOf} />}
      </DataView>
      {Boolean(list.documents?.length) && <DocumentsPager list={list} />}
      {open && openDocument && (
        <DocumentDialog
          action={open.action}
          document={openDocument}
          members={list.isOwner ? members : undefined}
          onFoldersChanged={refreshFolders}
          onClose={() => setOpen(undefined)}
        />
      )}
    </Page>
  );
}

/**
 * Opens the editor without an id, unlike the links of existing documents. The header passes
 * "primary"; the empty state leaves the variant to the button's default.
 */
function NewDocumentButton({ variant }: { variant?: "primary" }) {
  const t = useT(texts);
  const navigate = useNavigate();
  return (
    <Button variant={variant} icon={Plus} onClick={() => navigate("/document-editor")}>
      {t("documentsModule.page.newDocument")}
    </Button>
  );
}

/**
 * With a folder open, the page title becomes the label of the way back. Back calls openFolder with
 * undefined, and FolderMenu makes the same kind of call after a deletion, so both leave the folder
 * by one route; after an edit it passes the changed folder instead.
 */
function Header({ list, members }: { list: DocumentList; members: MemberOption[] }) {
  const t = useT(texts);
  const mayChange = useMayChange();
  const title = t("documentsModule.page.title");
  if (list.folder)
    return (
      <PageHeader
        title={list.folder.name}
        description={t("documentsModule.sharedLibrary.description")}
        leading={<FolderBadge color={list.folder.color} />}
        back={{ label: title, onClick: () => list.openFolder(undefined) }}
        actions={
          mayChange(list.folder) && <FolderMenu folder={list.folder} onChanged={list.openFolder} />
        }
      />
    );
  return (
    <PageHeader
      title={title}
      description={t("documentsModule.page.description")}
      actions={
        <>
          {list.isOwner && (
            <ScopeMenu scope={list.scope} members={members} onChange={list.setScope} />
          )}
          <NewDocumentButton variant="primary" />
        </>
      }
    />
  );
}

/**
 * The order of the checks matters. With 12 documents loaded and 0 rows left, the "no match" text
 * has to win, also inside a folder; only a list that is really empty goes on to the folder text or
 * to the invitation to create a document.
 */
function NoDocuments({ list }: { list: DocumentList }) {
  const t = useT(texts);
  if (list.documents?.length)
    return <EmptyState icon={Search} title={t("documentsModule.page.noMatch")} />;
  if (list.folder)
    return (
      <EmptyState
        icon={FolderOpen}
        title={t("documentsModule.sharedLibrary.empty")}
        description={t("documentsModule.sharedLibrary.emptyText")}
      />
    );
  return (
    <EmptyState
      icon={FileText}
      title={t("documentsModule.page.emptyTitle")}
      description={t("documentsModule.page.emptyText")}
      action={<NewDocumentButton />}
    />
  );
}
