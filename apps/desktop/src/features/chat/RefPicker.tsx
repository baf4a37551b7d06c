/*
 * Lets a person search for a record and hands the chosen row to the caller. The popover's open
 * state lives in `RefPicker`, while `Options` keeps the kind and the search text and asks the chat
 * store for matching rows. A click on a row goes through `pick`, which closes the popover before
 * it calls `onPick`.
 */
import { type NamedRef, REF_KINDS, type RefKind } from "@quorvex/contracts/chat";
import { IconButton } from "@quorvex/ui/Button";
import { Popover } from "@quorvex/ui/Popover";
import { Scroller } from "@quorvex/ui/Scroller";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { Spinner } from "@quorvex/ui/Spinner";
import { SearchInput } from "@quorvex/ui/TextInput";
import { Link2 } from "lucide-react";
import { useState } from "react";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { chat } from "./chatStore.ts";
import { ListRow } from "./Panes.tsx";
import { texts } from "./texts.ts";

const PAUSE_MS = 250;

type OnPick = (row: NamedRef) => void;

export function RefPicker({ disabled, onPick }: { disabled: boolean; onPick: OnPick }) {
  const t = useT(texts);
  const [isOpen, setOpen] = useState(false);
  function pick(row: NamedRef): void {
    setOpen(false);
    onPick(row);
  }
  return (
    <Popover
      label={t("chat.ref.add")}
      side="top"
      open={isOpen}
      onOpenChange={setOpen}
      className="flex flex-col gap-2 p-2"
      trigger={<IconButton icon={Link2} label={t("chat.ref.add")} disabled={disabled} />}
    >
      <Options onPick={pick} />
    </Popover>
  );
}

function Options({ onPick }: { onPick: OnPick }) {
  const t = useT(texts);
  const [kind, setKind] = useState<RefKind>("company");
  const [search, setSearch] = useState("");
  // Kind and trimmed text form one key, so a change of either asks again, while a space typed at
  // the end does not: "company ann " and "company ann" give the same question.
  const question = `${kind} ${search.trim()}`;
  // After a change the settled value lags behind the question, and the load stays off until the
  // two are equal again. This spares a request for each key press.
  const enabled = useSettled(question, PAUSE_MS) === question;
  // The empty default lets the list below render before an answer has come.
  const { data = [], status } = useLoad(() => chat.refOptions(kind, search.trim()), [question], {
    enabled,
  });
  return (
    <>
      <SearchInput
        label={t("chat.ref.search")}
        value={search}
        onChange={setSearch}
        className="w-full"
      />
      <SegmentedControl
        label={t("chat.ref.add")}
        size="sm"
        value={kind}
        onChange={setKind}
        options={REF_KINDS.map((value) => ({ value, label: t(`chat.ref.${value}`) }))}
      />
      <Scroller className="h-48">
        {data.length === 0 && (
          <div className="grid h-full place-items-center text-sm text-muted">
            {status === "loading" ? <Spinner /> : t("chat.ref.none")}
          </div>
        )}
        {data.map((row) => (
          <ListRow key={row.id} name={row.label} detail={row.sub} onClick={() => onPick(row)} />
        ))}
      </Scroller>
    </>
  );
}
