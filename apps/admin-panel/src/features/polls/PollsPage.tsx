/*
 * Lists the polls with their results and, for those who may make changes, adds the composer and
 * the closing of polls. One `outcome` serves both: the composer and `askToClose` ask through it,
 * and `outcome.view` shows it at the top of the page. Opening or closing a poll invalidates the
 * "Poll" tag, which makes the list load again, so the page keeps no copy of its own.
 */
import type { ListedPoll } from "@quorvex/contracts/api/admin/polls";
import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { ChartColumn } from "lucide-react";
import { SUMMARY_POLLING } from "../../shared/api/baseApi.ts";
import { viewOf } from "../../shared/api/failure.ts";
import { useOutcome } from "../../shared/components/useOutcome.tsx";
import { useCanChange } from "../../shared/state/hooks.ts";
import { useClosePollMutation, useGetPollsQuery } from "./pollApi.ts";
import { PollCard } from "./PollCard.tsx";
import { PollComposer } from "./PollComposer.tsx";

/**
 * A constant element, since it depends on no props or state.
 */
const NO_POLLS = (
  <Card>
    <EmptyState
      compact
      icon={ChartColumn}
      title="No polls yet"
      description="Each poll is listed here with its results."
    />
  </Card>
);

export default function PollsPage() {
  // The first argument is the query's (none); the second holds the shared polling options, which
  // let new votes appear without a reload.
  const polls = useGetPollsQuery(undefined, SUMMARY_POLLING);
  const [close] = useClosePollMutation();
  // Decides three things together: the page width with its columns, whether the composer is shown,
  // and whether cards receive `onClose`.
  const canChange = useCanChange();
  const outcome = useOutcome();

  // Takes the id and question from the row that was clicked, so the dialog names the same poll
  // that `close` will receive.
  const askToClose = ({ _id, question }: ListedPoll) =>
    outcome.ask({
      title: "Close this poll?",
      description: `“${question}” takes no more votes and can't be opened again. Its results stay here.`,
      confirmLabel: "Close poll",
      tone: "danger",
      fallback: "Could not close the poll.",
      // The text is returned only after `unwrap` has succeeded; a rejection leads to no "Poll
      // closed." message.
      async action() {
        await close(_id).unwrap();
        return "Poll closed.";
      },
    });

  return (
    <Page width={canChange ? "normal" : "narrow"}>
      <PageHeader title="Polls" description="One quick question at a time, on every dashboard." />
      {outcome.view}
      <div
        className={cn(
          "grid items-start gap-5",
          canChange && "@3xl:grid-cols-[minmax(0,2fr)_minmax(0,3fr)]",
        )}
      >
        {canChange && <PollComposer outcome={outcome} />}
        <div className="flex min-w-0 flex-col gap-5">
          <DataView {...viewOf(polls)} empty={NO_POLLS}>
            {(rows) =>
              rows.map((poll) => (
                <PollCard
                  key={poll._id}
                  poll={poll}
                  onClose={canChange ? () => askToClose(poll) : undefined}
                />
              ))
            }
          </DataView>
        </div>
      </div>
    </Page>
  );
}
