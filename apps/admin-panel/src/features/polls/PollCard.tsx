/*
 * Shows one poll as a card: its question, a line of facts, its state and a result bar for each
 * option. The card holds no state and doesn't close a poll itself; it only calls the `onClose` it
 * was given.
 */
import type { ListedPoll } from "@quorvex/contracts/api/admin/polls";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Progress } from "@quorvex/ui/Progress";
import { formatDate, formatDateTime } from "../../shared/formats.ts";

/**
 * Counts and percentages are shown as they arrive; nothing is computed here, so the figures follow
 * the poll's own data.
 */
function ResultBars({ options, totalVotes }: ListedPoll) {
  return (
    <div className="flex flex-col gap-3">
      {options.map(({ key, label, count, percent }) => (
        <div key={key}>
          <p className="mb-1.5 flex justify-between gap-3 text-sm">
            <span className="min-w-0 wrap-anywhere">{label}</span>
            <span className="shrink-0 text-muted tabular-nums">
              {count} · {percent}%
            </span>
          </p>
          <Progress label={label} hideLabel value={percent} />
        </div>
      ))}
      <p className="text-sm font-medium text-muted">
        {totalVotes} {totalVotes === 1 ? "vote" : "votes"}
      </p>
    </div>
  );
}

/**
 * Joins the facts into one line, for example "Single choice · opened … · until …".
 */
function factsOf({ multi, state, createdAt, updatedAt, expiresAt }: ListedPoll): string {
  const facts = [multi ? "Multiple choice" : "Single choice", `opened ${formatDate(createdAt)}`];
  // A closed poll shows its last update as the closing date and no longer mentions its end date.
  // An open poll without an end date gets neither part.
  if (state === "closed") facts.push(`closed ${formatDate(updatedAt)}`);
  else if (expiresAt) facts.push(`until ${formatDateTime(expiresAt)}`);
  return facts.join(" · ");
}

/**
 * Leaving out `onClose` hides the button, which is how the page makes the card read-only. A closed
 * poll has no button either way.
 */
export function PollCard({ poll, onClose }: { poll: ListedPoll; onClose?: () => void }) {
  const actions = (
    <>
      <Badge tone={poll.state === "active" ? "success" : "neutral"}>{poll.state}</Badge>
      {onClose && poll.state !== "closed" && (
        <Button size="sm" onClick={onClose}>
          Close poll
        </Button>
      )}
    </>
  );
  return (
    <Card
      title={<span className="wrap-anywhere">{poll.question}</span>}
      description={factsOf(poll)}
      actions={actions}
    >
      <ResultBars {...poll} />
    </Card>
  );
}
