/*
 * Edits one tax year document, section by section, and saves or publishes it. The edits are held
 * apart from the fetched document and laid over it on each render to give the form. Saving fetches
 * the document again and sends the changes measured against that. A draft is saved at once, while
 * an active year first goes through a server preview and SaveDialog. Publishing acts on the stored
 * document alone, so edits that aren't saved stay out of it.
 */
import type {
  ConfigStatus,
  TaxYearPreview,
  TaxYearView,
} from "@quorvex/contracts/api/admin/taxYears";
import { Button } from "@quorvex/ui/Button";
import { Form } from "@quorvex/ui/Form";
import { PageHeader } from "@quorvex/ui/Page";
import { Tabs } from "@quorvex/ui/Tabs";
import { useState } from "react";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { ConfigForm } from "./ConfigForm.tsx";
import { PublishDialog } from "./PublishDialog.tsx";
import { RefusedNotice } from "./RefusedNotice.tsx";
import { RtiFields } from "./RtiFields.tsx";
import { SaveDialog } from "./SaveDialog.tsx";
import { StatusBadge } from "./StatusBadge.tsx";
import {
  useGetTaxYearPreviewQuery,
  usePreviewTaxYearChangesMutation,
  usePublishTaxYearMutation,
  useUpdateTaxYearMutation,
} from "./taxConfigApi.ts";
import {
  changesOf,
  type Edits,
  firstEmptyNumber,
  formOf,
  type Section,
  SECTIONS,
  type TaxYearForm,
  withEdits,
} from "./taxYearForm.ts";

/**
 * The rate sections plus one tab for the fields outside them. The literal values let the tab state
 * be typed by section.
 */
const TABS = [...SECTIONS, { value: "rti", label: "RTI / FPS" }] as const;

/**
 * The description under the title, by status. The Save button is disabled for the archived case.
 */
const WHAT_SAVING_DOES = {
  draft: "The payroll ignores this draft until it is published.",
  active: "The payroll uses this document: a saved change takes effect within a minute.",
  archived: "An archived document can't be changed.",
} satisfies Record<ConfigStatus, string>;

/** Relative to the section: "statutory.weeklyStandardRate" is "weeklyStandardRate" there. */
const provisionalIn = (section: Section, preview: TaxYearPreview | undefined): string[] =>
  (preview?.provisional ?? [])
    .filter((path) => path.startsWith(`${section}.`))
    .map((path) => path.slice(section.length + 1));

interface Props {
  fetched: TaxYearView;
  /** A save sends whole blocks, so it starts from what is stored now. */
  fetchAgain: () => Promise<TaxYearView>;
  /**
   * Used by the header's Back button and also after a successful publish.
   */
  back: { label: string; onClick: () => unknown };
}

export function TaxYearEditor({ fetched, fetchAgain, back }: Props) {
  const [update, { data: saved, isLoading: saving }] = useUpdateTaxYearMutation();
  const [publish, { isLoading: publishing }] = usePublishTaxYearMutation();
  // The preview of the stored document, not of the edits. It supplies the refused path and the
  // provisional figures, and the page is usable before it arrives.
  const { data: preview } = useGetTaxYearPreviewQuery(fetched._id);
  // Edits are kept apart from the document, so that a refetch can't wipe them.
  const [edits, setEdits] = useState<Edits | null>(null);
  const [tab, setTab] = useState<Section | "rti">("taxBands");
  const [isPreviewing, setIsPreviewing] = useState(false);
  const [previewChanges, { isLoading: comparing }] = usePreviewTaxYearChangesMutation();
  // The server's preview of edits that aren't saved yet. While it is set, SaveDialog is open.
  const [unsaved, setUnsaved] = useState<TaxYearPreview | null>(null);
  const message = useMessage();

  // The answer to a save arrives before the refetch that it causes.
  const document = saved && saved.updatedAt > fetched.updatedAt ? saved : fetched;
  const { _id: id, taxYear, status } = document;
  // The form as stored, without edits. It decides which fields are numbers and is the base that
  // edits are compared with.
  const loaded = formOf(document);
  // Worked out on each render and never stored, so a refetched document shows through wherever the
  // operator has edited nothing.
  const form = withEdits(loaded, edits);
  const isChanged = Object.keys(changesOf(document, edits)).length > 0;

  function onEdit(changes: Partial<TaxYearForm>) {
    // The edited form is kept with the loaded one it was based on, since the difference between
    // the two tells which values the operator changed. Both must come from the same render and be
    // replaced together.
    setEdits({ loaded, form: { ...form, ...changes } });
    message.clear();
  }

  /** An active year is in use, so its changes are shown before they are saved. */
  async function onSave() {
    // The server refuses it without naming the field, which marks itself.
    if (form.rtiNamespaceVersion < 1) setTab("rti");
    // Looks through the sections for figures that were cleared, as the field may be on a tab that
    // is now hidden. If the version number is wrong too, this later setTab wins and the operator
    // sees the empty figure first.
    const empty = firstEmptyNumber(loaded, form);
    if (empty) {
      setTab(empty.section);
      message.error(`Enter a number for ${empty.name}.`);
    } else if (status === "active") {
      await showChanges();
    } else {
      await save();
    }
  }

  const showChanges = () =>
    message.attempt("Save failed", async () => {
      // Measured against what is stored at this moment, so that values saved by somebody else
      // since the page was opened aren't sent back in their old form.
      const changes = changesOf(await fetchAgain(), edits);
      // Opens the dialog. If the preview is refused, unwrap throws before this is set and the
      // dialog stays closed.
      setUnsaved(await previewChanges({ id, ...changes }).unwrap());
    });

  // Called directly for a draft and from SaveDialog for an active year. onEdit makes a new edits
  // object each time, so comparing by identity after the request tells whether anything was typed
  // meanwhile.
  async function save() {
    await message.attempt("Save failed", async () => {
      await update({ id, ...changesOf(await fetchAgain(), edits) }).unwrap();
      // Whatever was typed during the request stays.
      setEdits((current) => (current === edits ? null : current));
      message.success("Saved.");
    });
    // Outside the attempt, so that a throw in there can't skip closing the dialog.
    setUnsaved(null);
  }

  async function onPublish() {
    await message.attempt("Publish failed", async () => {
      await publish(id).unwrap();
      // Reached only when the publish succeeded; after a refusal the operator stays in the editor.
      await back.onClick();
    });
    setIsPreviewing(false);
  }

  // The Save button submits the surrounding form, which calls onSave. It reads "Saving…" during
  // the comparison for an active year as well as during the update itself.
  const actions = (
    <>
      <Button
        type="submit"
        variant={status === "draft" ? "secondary" : "primary"}
        disabled={status === "archived"}
      >
        {saving || comparing ? "Saving…" : "Save"}
      </Button>
      {status === "draft" && (
        <Button variant="primary" disabled={publishing} onClick={() => setIsPreviewing(true)}>
          Publish…
        </Button>
      )}
    </>
  );

  // The dialogs are siblings of the form, so a button inside them can't submit it. ConfigForm is
  // keyed by tab and so mounts afresh for each section, which keeps the inputs of one section from
  // being reused for a field with the same name in another.
  return (
    <>
      <Form onSubmit={onSave} isChanged={isChanged} className="gap-5">
        <PageHeader
          back={back}
          title={`Tax Year ${taxYear}`}
          meta={<StatusBadge status={status} />}
          description={WHAT_SAVING_DOES[status]}
          actions={actions}
        />
        {message.line}
        <RefusedNotice path={preview?.refusedPath} />
        <Tabs label="Sections" tabs={TABS} value={tab} onChange={setTab}>
          {tab === "rti" ? (
            <RtiFields form={form} onEdit={onEdit} />
          ) : (
            <ConfigForm
              key={tab}
              block={form[tab]}
              loaded={loaded[tab]}
              provisional={provisionalIn(tab, preview)}
              onChange={(block) => onEdit({ [tab]: block })}
            />
          )}
        </Tabs>
      </Form>
      {unsaved && (
        <SaveDialog
          preview={unsaved}
          saving={saving}
          onClose={() => setUnsaved(null)}
          onConfirm={save}
        />
      )}
      {isPreviewing && (
        <PublishDialog
          id={id}
          taxYear={taxYear}
          publishing={publishing}
          hasUnsavedEdits={isChanged}
          onClose={() => setIsPreviewing(false)}
          onConfirm={onPublish}
        />
      )}
    </>
  );
}
