/*
 * Shows one transfer and the actions open to the administrator. The id comes from the address, and
 * the actions follow from the loaded transfer and the administrator's role. The action that
 * decides becomes the header's button and the others are listed; choosing one stores it in
 * `chosen`, which opens the dialog. The dialog hands its fields to `submit`, which picks one of
 * two mutations and lets a failure through for the dialog to show.
 */
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { useState } from "react";
import { useParams } from "react-router";
import { useBackToList } from "../../shared/address.ts";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { RecordState } from "../../shared/components/RecordState.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDateTime } from "../../shared/formats.ts";
import { useAdmin } from "../../shared/state/hooks.ts";
import { ActionDialog } from "./ActionDialog.tsx";
import { type Action, actionsFor } from "./actions.ts";
import { FLOW } from "./labels.ts";
import { TransferBadges } from "./TransferBadges.tsx";
import {
  type ActionFields,
  useBanAgentMutation,
  useGetTransferQuery,
  useTransferActionMutation,
} from "./transfersApi.ts";
import { Approvals, Attention, Facts, Journal, OpenWork, Timeline } from "./TransferSections.tsx";

function ActionList({
  actions,
  onChoose,
}: {
  actions: Action[];
  onChoose: (action: Action) => void;
}) {
  // Without this, an empty card would remain when the header's button is the only action.
  if (actions.length === 0) return null;
  return (
    <Card flush title="Actions">
      <ul className="divide-y">
        {actions.map((action) => (
          <li key={action.name} className="flex flex-col items-start gap-1.5 px-5 py-3">
            <Button
              size="sm"
              className={action.danger ? "text-danger" : ""}
              onClick={() => onChoose(action)}
            >
              {action.label}
            </Button>
            <p className="text-xs text-muted">{action.description}</p>
          </li>
        ))}
      </ul>
    </Card>
  );
}

function Transfer({ id }: { id: string }) {
  // A cached copy can be shown at once, but it is fetched again on opening, as the transfer may
  // have changed since.
  const query = useGetTransferQuery(id, { refetchOnMountOrArgChange: true });
  const [act] = useTransferActionMutation();
  const [ban] = useBanAgentMutation();
  // Null while no dialog is open.
  const [chosen, setChosen] = useState<Action | null>(null);
  const message = useMessage();
  const role = useAdmin()?.role;
  // The hook has to run on every render, so it stands before the early return.
  const back = { label: "Transfers", onClick: useBackToList("/transfers") };
  const transfer = query.data;
  if (!transfer) return <RecordState title="Transfer" query={query} back={back} />;

  const { toAgentId: agentId, toOffice } = transfer;
  const actions = actionsFor(transfer, role);
  // The first deciding action, or undefined. The list below leaves out this very object, so any
  // second one would still be offered there.
  const decision = actions.find(({ decides }) => decides);

  async function submit({ name }: Action, fields: ActionFields) {
    message.clear();
    if (name !== "ban") {
      // `unwrap` makes a failed request reject. Without it the promise would resolve with the
      // error inside, and the dialog would close as if all had gone well.
      await act({ id, action: name, fields }).unwrap();
      return;
    }
    // A ban applies to the new agent and not to this transfer, so it has its own mutation and
    // takes the agent's id.
    const days = Number(fields["days"]);
    const { banUntil } = await ban({ agentId, reason: fields.reason, days }).unwrap();
    // The transfer itself doesn't show a ban.
    message.success(
      banUntil
        ? `${toOffice} can't claim companies until ${formatDateTime(banUntil)}.`
        : `${toOffice} can claim companies again.`,
    );
  }

  return (
    <Page>
      <PageHeader
        title={transfer.companyName || transfer.ref}
        description={[transfer.companyName && transfer.ref, FLOW[transfer.flow]]
          .filter(Boolean)
          .join(" · ")}
        meta={<TransferBadges transfer={transfer} />}
        back={back}
        actions={
          decision && (
            <Button variant="primary" onClick={() => setChosen(decision)}>
              {decision.label}
            </Button>
          )
        }
      />
      <LoadFailure query={query} />
      {message.line}
      <Attention transfer={transfer} />
      <div className="grid items-start gap-5 @3xl:grid-cols-[minmax(0,1fr)_20rem]">
        <div className="flex min-w-0 flex-col gap-5">
          <Facts transfer={transfer} />
          <Timeline transfer={transfer} />
          <Journal transfer={transfer} />
        </div>
        <div className="flex min-w-0 flex-col gap-5">
          <Approvals transfer={transfer} />
          <OpenWork transfer={transfer} />
          <ActionList
            actions={actions.filter((action) => action !== decision)}
            onChoose={setChosen}
          />
        </div>
      </div>
      {chosen && (
        <ActionDialog
          action={chosen}
          candidates={transfer.candidates}
          onSubmit={(fields) => submit(chosen, fields)}
          onClose={() => setChosen(null)}
        />
      )}
    </Page>
  );
}

export default function TransferDetailPage() {
  const { id = "" } = useParams();
  // The key mounts the page afresh for another id, so an open dialog or a message can't carry over
  // to a different transfer.
  return <Transfer key={id} id={id} />;
}
