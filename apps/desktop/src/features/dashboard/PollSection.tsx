import type { PollView } from "@quorvex/contracts/api/dashboard";
import { Button } from "@quorvex/ui/Button";
import { FormError } from "@quorvex/ui/Form";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useNow } from "../../shared/hooks/useNow.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SideSection } from "./SideSection.tsx";
import { texts } from "./texts.ts";
import { usePart } from "./usePart.ts";
import { timeLeftOf } from "./wording.ts";

export function PollSection({ poll }: { poll?: PollView | null }) {
  const t = useT(texts);
  const part = usePart(
    poll,
    async (signal) => (await dashboardAPI.poll(undefined, { signal })).data.poll,
  );
  return (
    <SideSection<PollView> title={t("newsUpdates.poll.title")} part={part}>
      {(loaded) => <Poll key={loaded.id} initial={loaded} />}
    </SideSection>
  );
}

function Poll({ initial }: { initial: PollView }) {
  const t = useT(texts);
  const [poll, setPoll] = useState(initial);
  const [picked, setPicked] = useState(initial.myVote);
  const left = timeLeftOf(poll.expiresAt, useNow());
  const isChanged =
    picked.length !== poll.myVote.length || picked.some((key) => !poll.myVote.includes(key));
  const vote = useAction(
    async () => setPoll((await dashboardAPI.vote(poll.id, { optionKeys: picked })).data.results),
    { onError: "inline" },
  );

  function pick(key: string): void {
    if (!poll.multi) setPicked([key]);
    else
      setPicked(picked.includes(key) ? picked.filter((other) => other !== key) : [...picked, key]);
  }

  return (
    <>
      <fieldset className="flex min-w-0 flex-col gap-1.5 text-sm">
        <legend className="mb-2 font-medium">{poll.question}</legend>
        {poll.options.map(({ key, label, count, percent }) => (
          <label
            key={key}
            className="relative flex cursor-pointer items-center gap-2 overflow-hidden rounded-md border px-2.5 py-2 has-checked:border-accent"
          >
            <span
              className="absolute inset-y-0 left-0 bg-accent-soft transition-[width]"
              style={{ width: `${percent}%` }}
            />
            <input
              type={poll.multi ? "checkbox" : "radio"}
              name={poll.id}
              checked={picked.includes(key)}
              onChange={() => pick(key)}
              className="relative accent-accent"
            />
            <span className="relative flex-1">{label}</span>
            <span className="relative text-xs whitespace-nowrap text-muted tabular-nums">{`${percent}% (${count})`}</span>
          </label>
        ))}
      </fieldset>
      <FormError>{serverErrorText(vote.error, t, t("newsUpdates.poll.voteFailed"))}</FormError>
      <div className="flex items-center justify-between gap-2">
        <p className="text-xs text-muted">
          {t("newsUpdates.poll.votes", { count: poll.totalVotes })}
          {left &&
            ` · ${left.key === "ended" ? t("newsUpdates.poll.ended") : t(`newsUpdates.poll.${left.key}`, { count: left.count })}`}
        </p>
        <Button
          size="sm"
          disabled={!isChanged || picked.length === 0}
          onClick={() => vote.attempt()}
        >
          {t(poll.myVote.length > 0 ? "newsUpdates.poll.change" : "newsUpdates.poll.vote")}
        </Button>
      </div>
    </>
  );
}
