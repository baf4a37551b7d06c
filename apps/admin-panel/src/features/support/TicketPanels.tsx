/** The cards beside a ticket's conversation. */
import { MAX_NOTE, type TicketDetail } from "@quorvex/contracts/api/admin/support";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Form } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { Link } from "react-router";
import { detailText } from "../../shared/api/failure.ts";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDateTime } from "../../shared/formats.ts";
import { ROLE_LABEL, STATUS_OPTIONS, statusOf } from "./labels.ts";
import {
  useAddSupportNoteMutation,
  useAssignSupportTicketMutation,
  useGetSupportAssigneesQuery,
  useSetSupportStatusMutation,
} from "./supportApi.ts";
import { useDraft } from "./useDraft.ts";

/**
 * The option value for no assignee. It isn't sent to the server: the assignee select turns it into
 * null first.
 */
const NOBODY = "none";

/**
 * What the ticket query returns, plus the right to change it. Each card picks the parts it needs.
 */
type Props = TicketDetail & { canChange: boolean };

/**
 * Both selects take their value from the ticket and keep no choice of their own. A new status or
 * assignee therefore arrives with the refetch that the mutation's tags set off, and after a
 * refused change the ticket's old value still applies. Each select is disabled only while its own
 * request runs, so the status can be changed while an assignment is under way.
 */
function HandlingControls({ ticket: { _id: id, status, assignedTo } }: Pick<Props, "ticket">) {
  const { data: admins = [] } = useGetSupportAssigneesQuery(undefined, {
    refetchOnMountOrArgChange: true,
  });
  const [setStatus, statusChange] = useSetSupportStatusMutation();
  const [assign, assignment] = useAssignSupportTicketMutation();
  const message = useMessage();

  // Takes a mutation that has already been started. The message of an earlier failure is cleared
  // first. unwrap turns a failed result into a rejection, and the catch shows it, with the
  // fallback for detailText to use. Success needs no step here, because the ticket is fetched
  // again.
  function change(request: { unwrap: () => Promise<unknown> }, fallback: string) {
    message.clear();
    request.unwrap().catch((failure: unknown) => message.error(detailText(failure, fallback)));
  }

  return (
    <>
      {message.line}
      <CustomSelect
        label="Status"
        options={STATUS_OPTIONS}
        value={status}
        disabled={statusChange.isLoading}
        onChange={(next) =>
          change(setStatus({ id, status: next }), "The status could not be changed.")
        }
      />
      <CustomSelect
        label="Assignee"
        options={[
          { value: NOBODY, label: "Unassigned" },
          ...admins.map(({ _id, name }) => ({ value: _id, label: name })),
        ]}
        // Shown when the assignee can no longer be chosen, such as a disabled administrator.
        placeholder={assignedTo?.name}
        value={assignedTo?.id ?? NOBODY}
        disabled={assignment.isLoading}
        onChange={(next) =>
          change(
            assign({ id, adminId: next === NOBODY ? null : next }),
            "The ticket could not be assigned.",
          )
        }
      />
    </>
  );
}

/**
 * Without the right to change, the same two facts appear as plain text. The query for the
 * administrators sits in HandlingControls, so this card doesn't start it for such a reader.
 */
export function Handling({ ticket, canChange }: Props) {
  const items = [
    { label: "Status", value: statusOf(ticket.status).label },
    { label: "Assignee", value: ticket.assignedTo?.name ?? "Unassigned" },
  ];
  return (
    <Card title="Handling">
      {canChange ? <HandlingControls ticket={ticket} /> : <DescriptionList items={items} />}
    </Card>
  );
}

/**
 * Gives false for an active account, which React renders as nothing. Any other status is shown as
 * the raw word in a warning badge.
 */
const unlessActive = (status: string) =>
  status !== "active" && <Badge tone="warning">{status}</Badge>;

/**
 * Drops null and empty parts before joining, so no separator is left over: "Employer" with null
 * gives just "Employer". If nothing remains, as with a missing phone number, the paragraph is
 * empty.
 */
const muted = (...parts: (string | null)[]) => (
  <p className="text-sm font-normal text-muted">{parts.filter(Boolean).join(" · ")}</p>
);

/**
 * A ticket can outlive its account, so that case is settled before any field is read. The link to
 * the company needs both a companyId and the right to change; the link to all tickets needs
 * neither.
 */
function Account({ account, canChange }: Pick<Props, "account" | "canChange">) {
  if (!account) return muted("The account no longer exists.");
  const { id, type, name, companyId, ticketCount } = account;
  // agentId does the filtering, while account only brings along the name for the filter button.
  // URLSearchParams encodes the name, so an ampersand in it can't cut the query short.
  const filter = new URLSearchParams({ agentId: id, account: name ?? "" });
  return (
    <>
      <p>
        {name} {unlessActive(account.status)}
      </p>
      {muted(type && ROLE_LABEL[type], account.email)}
      {muted(account.phone)}
      <p className="mt-1 flex gap-4 text-sm">
        <Link className="link" to={`/support?${filter.toString()}`}>
          {`All tickets (${ticketCount})`}
        </Link>
        {/* A viewer may not read accounts. */}
        {companyId && canChange && (
          <Link className="link" to={`/companies/${companyId}`}>
            Open account
          </Link>
        )}
      </p>
    </>
  );
}

/**
 * Keeps the account and the person who opened the ticket apart. The owner is read without a check
 * and is still shown when the account is gone; Account deals with the missing one itself.
 */
export function Customer({ account, owner, canChange }: Props) {
  const person = (
    <>
      <p>
        {owner.name} {unlessActive(owner.status)}
      </p>
      {muted(ROLE_LABEL[owner.type], owner.email)}
    </>
  );
  const items = [
    { label: "Account", value: <Account account={account} canChange={canChange} /> },
    { label: "Opened by", value: person },
  ];
  return (
    <Card title="Customer">
      <DescriptionList columns={1} items={items} />
    </Card>
  );
}

/**
 * Shows the notes in the order in which they come. A saved note isn't added to the list here: the
 * mutation invalidates this ticket, and the refetched notes bring it.
 */
export function Notes({ ticket, notes, canChange }: Props) {
  const [addNote] = useAddSupportNoteMutation();
  // The ticket id in the name makes a half-written note come back on its own ticket. unwrap
  // matters: it makes a failed save reject, which is how the draft learns to keep the text. A
  // plain failure result isn't a string, so it would count as stored and the field would be
  // emptied.
  const draft = useDraft(
    `note on ${ticket._id}`,
    (text) => addNote({ id: ticket._id, text }).unwrap(),
    { required: "Note is required", failed: "The note could not be saved." },
  );
  return (
    <Card title="Internal notes" description="The customer never sees these.">
      {notes.length === 0 && muted("No notes yet.")}
      {notes.map(({ _id, text, authorName, createdAt }) => (
        <div key={_id} className="rounded-lg bg-sunken px-3 py-2">
          <p className="text-sm wrap-anywhere whitespace-pre-wrap">{text}</p>
          <p className="mt-1 text-xs text-muted">{`${authorName} · ${formatDateTime(createdAt)}`}</p>
        </div>
      ))}
      {canChange && (
        <Form onSubmit={draft.submit} className="gap-2">
          <Textarea
            label="New note"
            hideLabel
            placeholder="Write a note…"
            rows={2}
            maxLength={MAX_NOTE}
            {...draft.field}
          />
          <Button type="submit" size="sm" className="self-end">
            Add note
          </Button>
        </Form>
      )}
    </Card>
  );
}
