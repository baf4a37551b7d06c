/**
 * What administrators have typed and not sent. It outlives a look at another page and a session that ends, but
 * not a reload: it is in memory only. Each sees only their own, as the next person may use the same tab.
 */
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { hasUnsavedInput } from "@quorvex/ui/Dialog";
import { type FormErrors, useForm } from "@quorvex/ui/useForm.ts";
import { useEffect, useState } from "react";
import { useAdmin } from "./hooks.ts";

const drafts = new Map<string, unknown>();

/** The browser asks before a reload or a closed tab loses a draft, or what stands in an open form. */
export function guardUnsavedInput(): void {
  window.addEventListener("beforeunload", (event) => {
    if (drafts.size > 0 || hasUnsavedInput()) event.preventDefault();
  });
}

export function hasKeptDrafts(adminId: string): boolean {
  return [...drafts.keys()].some((key) => key.startsWith(`${adminId} `));
}

/** `name` is the form's, with the id of its record if there are several. */
export function useKeptDraft<Draft>(name: string) {
  const adminId = useAdmin()?._id;
  // The store forgets the administrator before the page closes.
  const [key] = useState(`${adminId} ${name}`);
  return {
    read: () => drafts.get(key) as Draft | undefined,
    keep: (draft: Draft) => void drafts.set(key, draft),
    drop: () => void drafts.delete(key),
  };
}

/**
 * `useForm` for a form that stands on a page: it keeps its values while they differ from `opening`, and with them
 * `edited`, the record that they belong to.
 */
export function useKeptForm<Values extends object>(
  name: string,
  opening: Values,
  validate: (values: Values) => FormErrors<Values>,
  edited?: object,
) {
  const draft = useKeptDraft<{ values: Values; edited: object | undefined }>(name);
  const form = useForm(() => draft.read()?.values ?? opening, validate);
  useEffect(() => {
    if (hasChanges(form.values, opening)) draft.keep({ values: form.values, edited });
    else draft.drop();
  });
  return form;
}
