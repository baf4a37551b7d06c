/*
 * Puts owner verification and account lookup on one page. Both get the same `ask` from a single
 * `useConfirm`, whose one `dialog` is rendered here for the two.
 */
import { Page, PageHeader } from "@quorvex/ui/Page";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { AccountLookup } from "./AccountLookup.tsx";
import { PendingOwners } from "./PendingOwners.tsx";

export default function MobileAccessPage() {
  const { ask, dialog } = useConfirm();
  return (
    <Page>
      <PageHeader
        title="Mobile access"
        description="Verify company owners and manage app accounts. Payroll figures and messages are never shown here."
      />
      <PendingOwners ask={ask} />
      <AccountLookup ask={ask} />
      {dialog}
    </Page>
  );
}
