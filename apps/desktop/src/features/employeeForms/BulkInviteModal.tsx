/*
 * Lets the user tick a company's employed staff and invites them to mobile access in batches. The
 * outcome of `inviteInBatches` drives what follows: the toast, the banner, the column of skip
 * reasons and the boxes that stay ticked. The dialog stays open after sending, so the reasons can
 * be read and unsent people tried again with the same button.
 */
import type { EmployeeView } from "@quorvex/contracts/api/employees";
import type { BulkSkipCode } from "@quorvex/contracts/phoneAccess";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { type Column, Table } from "@quorvex/ui/Table";
import { toast } from "@quorvex/ui/toast.ts";
import { Send, Smartphone } from "lucide-react";
import { useState } from "react";
import { LONG_CALL } from "../../shared/api/client.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { mobileAccessAPI } from "../../shared/api/services/phone.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { inviteInBatches, type InviteResult } from "./inviteInBatches.ts";
import { type T, texts } from "./texts.ts";

type Invitee = Pick<
  EmployeeView,
  "_id" | "firstName" | "lastName" | "email" | "status" | "leavingDetails"
>;

type Props = {
  companyId: string;
  employees: readonly Invitee[];
  /**
   * Called after each send that got at least part of the selection handled, even if a later batch
   * failed, so it can run more than once before `onClose`.
   */
  onDone?: () => void;
  onClose: () => void;
};

const PAGE_SIZE = 25;
/**
 * Missing `leavingDetails` count as not leaving, but an active employee whose leaving status is
 * true is left out.
 */
const isEmployed = ({ status, leavingDetails }: Invitee) =>
  status === "active" && leavingDetails?.status !== true;
/**
 * Decides both who can be ticked in the table and whom the select-all button takes.
 */
const hasEmail = ({ email }: Invitee) => Boolean(email);

function columnsOf(skipCodes: Map<string, BulkSkipCode>, t: T): (Column<Invitee> | false)[] {
  return [
    { key: "name", header: t("ninoOwner.name"), cell: fullName, sortBy: fullName },
    {
      key: "email",
      header: t("fields.email"),
      // `||` and not `??`, so that an empty email shows the badge too.
      cell: ({ email }) => email || <Badge>{t("mobileAccess.bulk.skip.NO_EMAIL")}</Badge>,
    },
    skipCodes.size > 0 && {
      key: "outcome",
      header: t("mobileAccess.bulk.notInvited"),
      cell: ({ _id }) => {
        const code = skipCodes.get(_id);
        return code && <Badge tone="warning">{t(`mobileAccess.bulk.skip.${code}`)}</Badge>;
      },
    },
  ];
}

export function BulkInviteModal({ companyId, employees, onDone, onClose }: Props) {
  const t = useT(texts);
  const staff = employees.filter(isEmployed);
  const [keys, setKeys] = useState<ReadonlySet<string>>(new Set());
  const [result, setResult] = useState<InviteResult | null>(null);

  const send = useAction(async () => {
    // The callback sends a single batch; `inviteInBatches` chooses the ids for each call and
    // gathers the replies.
    const outcome = await inviteInBatches([...keys], async (employeeIds) => {
      return (await mobileAccessAPI.inviteEmployees(companyId, { employeeIds }, LONG_CALL)).data;
    });
    const { sent, unsent, failure } = outcome;
    // A failure can come after batches that went through, so the error is shown here and the
    // finished part is still recorded below.
    if (failure) toast.error(serverErrorText(failure, t, t("mobileAccess.invite.error")));
    else toast.success(t("mobileAccess.bulk.done", { sent }));
    // With 60 ticked and 60 unsent nothing was handled, so the selection and any earlier result
    // stay. With 20 unsent the code goes on, and those 20 remain ticked.
    if (unsent.length === keys.size) return;
    // Replaces the earlier result, so the banner and the reasons speak of the latest send alone.
    setResult(outcome);
    setKeys(new Set(unsent));
    onDone?.();
  });

  // Without a result the map is built from undefined, which gives an empty map: nobody counts as
  // skipped.
  const skipCodes = new Map(result?.skipped.map(({ employeeId, code }) => [employeeId, code]));
  // Brings skipped people to the top, so they aren't hidden on a later page of the table. If only
  // b was skipped, the difference is 1 - 0 and b goes first. The sort is stable, so the order
  // within both groups is kept.
  const skippedFirst = staff.toSorted(
    (a, b) => Number(skipCodes.has(b._id)) - Number(skipCodes.has(a._id)),
  );

  return (
    <Dialog
      size="lg"
      flush
      icon={Smartphone}
      title={t("mobileAccess.bulk.title")}
      description={t("mobileAccess.bulk.intro")}
      busy={send.pending}
      onClose={onClose}
      isChanged={keys.size > 0}
      onSubmit={() => keys.size > 0 && send.attempt()}
      toolbar={
        result && (
          <Banner tone={result.skipped.length > 0 ? "warning" : "success"}>
            {t("mobileAccess.bulk.result", { sent: result.sent, skipped: result.skipped.length })}
          </Banner>
        )
      }
      footer={
        <>
          <Button
            variant="ghost"
            className="mr-auto"
            disabled={!staff.some(hasEmail)}
            onClick={() => setKeys(new Set(staff.filter(hasEmail).map(({ _id }) => _id)))}
          >
            {t("mobileAccess.bulk.selectAll")}
          </Button>
          <DialogCancel>{t("common.close")}</DialogCancel>
          <Button type="submit" variant="primary" icon={Send} disabled={keys.size === 0}>
            {t("mobileAccess.bulk.send", { count: keys.size })}
          </Button>
        </>
      }
    >
      <Table
        label={t("mobileAccess.bulk.employees")}
        rows={skippedFirst}
        rowKey={({ _id }) => _id}
        columns={columnsOf(skipCodes, t)}
        pageSize={PAGE_SIZE}
        selection={{ keys, onChange: setKeys, nameOf: fullName, canSelect: hasEmail }}
        empty={<EmptyState compact icon={Smartphone} title={t("mobileAccess.bulk.nobody")} />}
      />
    </Dialog>
  );
}
