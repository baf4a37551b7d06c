/*
 * Finds an app account by email and offers to sign it out, suspend it or unlock it. `text` follows
 * the typing, and a submit copies it into `email`, the argument of the query, so typing sends no
 * request. `result` turns the state of that query into a message or a card. The card's buttons
 * report an action, which goes with its question to `askAndRun`; the `line` from the same hook
 * stands above the result.
 */
import type { PhoneAccountView } from "@quorvex/contracts/phoneAccess";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Form } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { Search } from "lucide-react";
import { useState } from "react";
import type { Question } from "../../shared/components/ConfirmDialog.tsx";
import { lookOf, StateBadge, type StateLook } from "../../shared/components/StateBadge.tsx";
import { ageOf } from "../../shared/formats.ts";
import { useCanChange } from "../../shared/state/hooks.ts";
import {
  type AccountAction,
  failureText,
  useAccountActionMutation,
  useFindAccountQuery,
} from "./mobileAccessApi.ts";
import { type Ask, useAskAndRun } from "./useAskAndRun.ts";

/**
 * The contract's `locked` reads "Suspended", the word the Suspend button uses, although the way
 * back is called "Unlock".
 */
const ACCOUNT_STATUS = {
  active: { label: "Active", tone: "info" },
  locked: { label: "Suspended", tone: "danger" },
  deleted: { label: "Deleted", tone: "outline" },
} satisfies Record<PhoneAccountView["status"], StateLook>;

/**
 * Typed as a full record, so a new `AccountAction` does not compile until it has a question.
 */
function questionsFor(email: string): Record<AccountAction, Question> {
  return {
    signOutAll: {
      title: "Sign out all devices?",
      description: `${email} will have to sign in again on every device.`,
      confirmLabel: "Sign out all",
    },
    suspend: {
      title: "Suspend this account?",
      description: `${email} will be signed out and blocked from signing in until unlocked.`,
      confirmLabel: "Suspend",
      tone: "danger",
    },
    unlock: {
      title: "Unlock this account?",
      description: `${email} will be able to sign in again.`,
      confirmLabel: "Unlock",
    },
  };
}

interface CardProps {
  account: PhoneAccountView;
  isBusy: boolean;
  onAction: (action: AccountAction) => void;
}

function AccountCard({ account, isBusy, onAction }: CardProps) {
  const { email, status, lockedReason, deviceCount, lastLoginAt } = account;
  const canChange = useCanChange();
  const lastSignIn = lastLoginAt ? `${ageOf(lastLoginAt)} ago` : "never";
  const counts = [
    { label: "Devices", value: deviceCount },
    { label: "Linked records", value: account.linkCount },
  ];
  // A deleted account offers no actions, and neither does a user who may not change things.
  // Suspend and Unlock exclude each other by status, and signing out is disabled at 0 devices
  // because there is nothing to end. `isBusy` blocks the buttons while an action runs.
  return (
    <div className="flex max-w-xl flex-col gap-4 rounded-lg border p-4">
      <div className="flex items-start justify-between gap-3">
        <div className="min-w-0">
          <p className="font-mono font-medium wrap-anywhere">{email}</p>
          <p className="text-sm text-muted">
            {`Created ${ageOf(account.createdAt)} ago · last sign-in ${lastSignIn}`}
          </p>
        </div>
        <StateBadge {...lookOf(ACCOUNT_STATUS, status)} />
      </div>
      <DescriptionList columns={2} items={counts} />
      {lockedReason && (
        <p className="text-sm font-medium text-warning">{`Suspended (${lockedReason})`}</p>
      )}
      {canChange && status !== "deleted" && (
        <div className="flex flex-wrap gap-2">
          <Button disabled={isBusy || deviceCount === 0} onClick={() => onAction("signOutAll")}>
            Sign out all devices
          </Button>
          {status === "active" && (
            <Button variant="danger" disabled={isBusy} onClick={() => onAction("suspend")}>
              Suspend
            </Button>
          )}
          {status === "locked" && (
            <Button disabled={isBusy} onClick={() => onAction("unlock")}>
              Unlock
            </Button>
          )}
        </div>
      )}
    </div>
  );
}

export function AccountLookup({ ask }: { ask: Ask }) {
  const [text, setText] = useState("");
  const [email, setEmail] = useState("");
  // An empty `email` skips the query, so nothing is requested before the first search. Returning
  // to an email looked up earlier asks again instead of trusting the cached account.
  const lookup = useFindAccountQuery(email, { skip: !email, refetchOnMountOrArgChange: true });
  const [act, { isLoading: isActing }] = useAccountActionMutation();
  const { line, clear, askAndRun } = useAskAndRun(ask);
  // `currentData` is undefined while another email loads. `data` would still hold the previous
  // account, and its buttons would act on the wrong person.
  const { currentData: account, error, isFetching } = lookup;

  // Searching for the same email again changes no state and so would send nothing, hence the
  // explicit `refetch`. The check on `email` keeps it from being called on a skipped query, where
  // RTK Query throws. `clear` comes first, so that the line about an earlier action does not stand
  // over a new result.
  function search() {
    const wanted = text.trim().toLowerCase();
    clear();
    if (wanted !== email) setEmail(wanted);
    else if (email) void lookup.refetch();
  }

  function result() {
    // Comes before the error checks, so a repeated search shows progress instead of the last
    // failure. An account already on screen stays there while it is read again.
    if (isFetching && (error || !account)) return <p className="text-muted">Looking up…</p>;
    // A 404 is an ordinary answer here and gets a plain message. The `in` test is needed because
    // RTK Query errors can also be serialized exceptions, which have no `status`.
    if (error && "status" in error && error.status === 404) {
      return <p className="text-muted">{`No account for “${email}”.`}</p>;
    }
    if (error) return <Banner tone="danger">{failureText(error)}</Banner>;
    if (!account) return null;
    // The question names the email while the request carries the id, both from the account on
    // screen and not from the text field, which may have changed since. The mutation is handed
    // over as a function and is not started here.
    const onAction = (action: AccountAction) =>
      askAndRun(questionsFor(account.email)[action], () => act({ accountId: account.id, action }));
    return <AccountCard account={account} isBusy={isActing} onAction={onAction} />;
  }

  return (
    <Card
      title="Account lookup"
      description="Find an app account by email. Status and counts only — no payslips, amounts or messages."
    >
      <Form onSubmit={search} className="max-w-xl flex-row gap-2">
        <TextInput
          label="Email"
          hideLabel
          inputMode="email"
          autoComplete="off"
          placeholder="name@example.com"
          className="flex-1"
          value={text}
          onChange={setText}
        />
        <Button type="submit" icon={Search} disabled={!text.trim()}>
          Search
        </Button>
      </Form>
      {line}
      {result()}
    </Card>
  );
}
