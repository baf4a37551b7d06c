import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { type Load, useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** `Unset` is what a setting without a stored choice reads as. It can't be saved. */
interface Source<View, Choice, Unset> {
  /** The company that the setting belongs to. */
  subject: string;
  load: () => Promise<{ data: View }>;
  save: (choice: Choice) => Promise<{ data: View }>;
  choiceOf: (view: View) => Choice | Unset;
  /**
   * For a setting of several values: the stored ones with the user's changes to the loaded ones laid over
   * them, because a colleague may have saved meanwhile.
   */
  mergeChoice?: (choice: Choice, loaded: View, stored: View) => Choice;
  messages: { loadFailed: string; saveFailed: string; saved: string };
  /** Shows a refused save as a toast as well as in the panel. */
  toastsFailure?: boolean;
}

export interface SettingState<View> {
  view: Load<View>;
  loadError: string;
  saveError: string;
  saving: boolean;
}

/** A stored setting and the user's unsaved choice. A refusal keeps the choice. */
export function useSetting<View, Choice, Unset = never>(source: Source<View, Choice, Unset>) {
  const t = useT(texts);
  const { messages } = source;
  const view = useLoad(async () => (await source.load()).data, [source.subject]);
  const [draft, setDraft] = useState<{ choice: Choice }>();
  const write = useAction(
    async (request: () => Promise<{ data: View }>, successText?: string) => {
      const { data } = await request();
      view.setData(() => data);
      setDraft(undefined);
      if (successText) toast.success(successText);
    },
    source.toastsFailure ? { fallback: messages.saveFailed } : { onError: "inline" },
  );
  async function send(choice: Choice) {
    const loaded = view.data;
    if (!source.mergeChoice || !loaded) return source.save(choice);
    const { data: stored } = await source.load();
    return source.save(source.mergeChoice(choice, loaded, stored));
  }
  const choiceIn = (loaded: View) => (draft ? draft.choice : source.choiceOf(loaded));

  return {
    view,
    loadError: serverErrorText(view.error, t, messages.loadFailed),
    saveError: serverErrorText(write.error, t, messages.saveFailed),
    saving: write.pending,
    draft: draft?.choice,
    choiceIn,
    choose: (choice: Choice) => setDraft({ choice }),
    save: (choice: Choice) => write.attempt(() => send(choice), messages.saved),
    /** Sends another write whose answer is the new setting. */
    replaceWith: (request: () => Promise<{ data: View }>) => write.attempt(request),
  };
}
