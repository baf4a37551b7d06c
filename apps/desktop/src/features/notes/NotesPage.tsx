/*
 * Shows the person's notes with search, page size and paging, and opens the dialogs that create,
 * edit and delete them. useNotesList holds the list, its filters and its failure, while this page
 * keeps just which dialog is open and for which note. Cards report edit and delete through
 * callbacks that set that state, and clearing it unmounts the dialog, so each opening starts with
 * a fresh form.
 */
import type { NoteView } from "@quorvex/contracts/note";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Pagination } from "@quorvex/ui/Pagination";
import { SearchInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Plus, Search, StickyNote } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { ConfirmDeleteModal } from "../../shared/components/ConfirmDeleteModal.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useOpenNew } from "../../shared/hooks/useOpenNew.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { deleteNote } from "../../shared/state/slices/notes.ts";
import { NoteCard } from "./NoteCard.tsx";
import { NoteDialog } from "./NoteDialog.tsx";
import { texts } from "./texts.ts";
import { useNotesList } from "./useNotesList.ts";

export { notesLoader as loader } from "../../shared/state/loaders.ts";

const PAGE_SIZES = [6, 12, 24, 48];

export default function NotesPage() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const list = useNotesList();
  // Has three states: null is closed, an empty object is a new note, and an object with a note
  // edits that one. useOpenNew decides only the first value, so the page can start with the dialog
  // for a new note already open.
  const [editing, setEditing] = useState<{ note?: NoteView } | null>(useOpenNew() ? {} : null);
  const [deleting, setDeleting] = useState<NoteView | null>(null);

  const remove = useAction(async (id: string, reason: string) => {
    // A rejected delete throws here, so the lines below don't run: no success toast appears and
    // the note stays selected for deletion.
    await dispatch(deleteNote({ id, reason })).unwrap();
    toast.success(t("notesModule.deleted"));
    setDeleting(null);
    // Deleting the only note on a page would leave that page empty, so the list steps back one.
    // With one note on page 3 it goes to page 2; on page 1, Math.max keeps it at 1. With more
    // notes left, the page stays the same.
    list.setPage(list.notes.length === 1 ? Math.max(1, list.page - 1) : list.page);
  });

  const addButton = (variant?: "primary") => (
    <Button variant={variant} icon={Plus} onClick={() => setEditing({})}>
      {t("notesModule.page.add")}
    </Button>
  );
  // An empty result under a search means that nothing matched, so it gets a plain message. Without
  // a search there are no notes at all, and the button to add one is offered.
  const empty = list.search ? (
    <EmptyState icon={Search} title={t("notesModule.page.noMatch")} />
  ) : (
    <EmptyState
      icon={StickyNote}
      title={t("notesModule.page.emptyTitle")}
      description={t("notesModule.page.emptyText")}
      action={addButton()}
    />
  );
  // The limit in use may not be among the standard sizes, and the select needs an option for it. A
  // limit of 20 gives 6, 12, 24, 48 and 20, while 12 adds nothing because the set drops the
  // duplicate.
  const sizes = [...new Set([...PAGE_SIZES, list.limit])].map((size) => ({
    value: String(size),
    label: t("notesModule.page.perPage", { size }),
  }));

  // A failure with no notes at hand is passed to DataView as undefined, not as an empty list, so
  // that it isn't mistaken for having no notes. Notes already at hand are still passed along with
  // the error. A created note sends the list to page 1, whichever page was open.
  return (
    <Page>
      <PageHeader
        title={t("notesModule.page.title")}
        description={t("notesModule.page.description")}
        meta={list.total > 0 && <Badge>{list.total}</Badge>}
        actions={addButton("primary")}
      />
      <div className="flex justify-between gap-2">
        <SearchInput
          className="w-72"
          label={t("notesModule.page.search")}
          value={list.search}
          onChange={list.setSearch}
        />
        <CustomSelect
          hideLabel
          className="w-36"
          label={t("notesModule.page.pageSize")}
          options={sizes}
          value={String(list.limit)}
          onChange={(size) => list.setLimit(Number(size))}
        />
      </div>
      <DataView
        data={list.failure && list.notes.length === 0 ? undefined : list.notes}
        error={serverErrorText(list.failure, t)}
        onRetry={list.reload}
        empty={<Card>{empty}</Card>}
      >
        {(notes) => (
          <div className="grid gap-5 @xl:grid-cols-2 @4xl:grid-cols-3">
            {notes.map((note) => (
              <NoteCard
                key={note._id}
                note={note}
                onEdit={() => setEditing({ note })}
                onDelete={() => setDeleting(note)}
              />
            ))}
          </div>
        )}
      </DataView>
      <Pagination
        numbered
        currentPage={list.page}
        totalItems={list.total}
        pageSize={list.limit}
        loading={list.isLoading}
        onPageChange={list.setPage}
      />
      {editing && (
        <NoteDialog
          note={editing.note}
          onClose={() => setEditing(null)}
          onCreated={() => list.setPage(1)}
        />
      )}
      {deleting && (
        <ConfirmDeleteModal
          title={t("notesModule.deleteTitle")}
          itemName={deleting.title}
          onClose={() => setDeleting(null)}
          onConfirm={(reason) => remove.attempt(deleting._id, reason)}
        />
      )}
    </Page>
  );
}
