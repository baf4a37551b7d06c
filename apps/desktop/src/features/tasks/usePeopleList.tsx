/*
 * Offers matching people while a name is typed after an "@". The caller passes the open mention to
 * `show` as the text changes, spreads `fieldProps` on its field and renders `list`. A choice by
 * key or mouse goes back through `onChoose` with the mention, and the caller changes its own text.
 * The hook stores just the mention and the highlighted position; the matches are worked out on
 * each render.
 */
import type { AssignablePerson } from "@quorvex/contracts/task";
import { cn } from "@quorvex/ui/cn.ts";
import { type KeyboardEvent, useId, useState } from "react";
import { PersonAvatar } from "../../shared/components/PersonAvatar.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { type OpenMention, peopleMatching } from "./mentions.ts";
import { texts } from "./texts.ts";

/** The list of people under a text field while an "@" is being typed. The field keeps the focus throughout. */
export function usePeopleList(
  people: readonly AssignablePerson[],
  onChoose: (person: AssignablePerson, mention: OpenMention) => void,
) {
  const t = useT(texts);
  const id = useId();
  const [mention, setMention] = useState<OpenMention | null>(null);
  const [highlighted, setHighlighted] = useState(0);
  const matches = mention ? peopleMatching(people, mention.query) : [];
  // Keeps the highlight within the matches: with three of them, a stored 3 becomes 2. With none it
  // is -1, so `matches[current]` is undefined and `choose` does nothing.
  const current = Math.min(highlighted, matches.length - 1);

  function show(next: OpenMention | null): void {
    setMention(next);
    // New text gives other matches, so the highlight returns to the first.
    setHighlighted(0);
  }
  function choose(person: AssignablePerson | undefined): void {
    if (!person || !mention) return;
    onChoose(person, mention);
    show(null);
  }
  function onKeyDown(event: KeyboardEvent): void {
    const action = {
      ArrowDown: () => setHighlighted(current + 1),
      ArrowUp: () => setHighlighted(Math.max(0, current - 1)),
      Enter: () => choose(matches[current]),
      Escape: () => show(null),
    }[event.key];
    // With no mention open, keys act as usual and Enter can submit the form. While an input method
    // is composing, Enter belongs to it. An open mention without matches still takes Enter, so a
    // mistyped name doesn't submit.
    if (!mention || !action || event.nativeEvent.isComposing) return;
    // Enter must not submit the form, nor Escape close the dialog.
    event.preventDefault();
    event.stopPropagation();
    action();
  }

  /* eslint-disable jsx-a11y/prefer-tag-over-role -- a native select can't show avatars or leave the focus in the field */
  const rows = matches.map((person, index) => (
    <div
      key={person.userId}
      id={`${id}-${index}`}
      role="option"
      tabIndex={-1}
      aria-selected={index === current}
      ref={(row) => {
        // Arrow keys can move the highlight past the visible part of the scrolling frame.
        if (index === current) row?.scrollIntoView({ block: "nearest" });
      }}
      className={cn(
        "flex cursor-pointer items-center gap-3 rounded-md px-2 py-1.5",
        index === current && "bg-hover",
      )}
      onPointerMove={() => setHighlighted(index)}
      onMouseDown={(event) => {
        // Pressing the mouse would otherwise take the focus from the field, and its `onBlur` would
        // close the list before the choice was made.
        event.preventDefault();
        choose(person);
      }}
    >
      <PersonAvatar id={person.userId} name={person.userName} />
      <span className="text-sm font-medium">
        {person.userName}
        <span className="block text-xs font-normal text-muted">
          {t(`tasks.people.${person.userType}`)}
        </span>
      </span>
    </div>
  ));
  const frame = "max-h-44 overflow-y-auto rounded-lg border bg-raised p-1";
  // Without a mention this is null. A mention that matches nobody shows a message in place of the
  // list.
  const list =
    mention &&
    (rows.length > 0 ? (
      <div id={id} role="listbox" aria-label={t("tasks.people.label")} className={frame}>
        {rows}
      </div>
    ) : (
      <output className={cn(frame, "block px-3 py-2 text-sm text-muted")}>
        {t("tasks.addModal.assigneeNotFound")}
      </output>
    ));
  /* eslint-enable jsx-a11y/prefer-tag-over-role */

  const fieldProps = {
    onKeyDown,
    onBlur: () => show(null),
    "aria-controls": rows.length > 0 ? id : undefined,
    "aria-activedescendant": rows.length > 0 ? `${id}-${current}` : undefined,
  };
  return { show, list, fieldProps };
}
