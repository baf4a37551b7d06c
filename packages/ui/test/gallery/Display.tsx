/*
 * Shows the kit's display components side by side with fixed sample data, for the browser tests to
 * work on. One `view` state drives both the tabs and the segmented control, so a change in either
 * moves the other. Two buttons start something: Delete asks a question and reports the outcome,
 * and Wait opens the loading dialog. The tests find these elements by their visible texts, so a
 * changed label here can break them.
 */
import { Download, Plus, Users } from "lucide-react";
import { useState } from "react";
import { Badge } from "../../src/Badge.tsx";
import { Banner } from "../../src/Banner.tsx";
import { Button, IconButton } from "../../src/Button.tsx";
import { Card } from "../../src/Card.tsx";
import { useConfirm } from "../../src/ConfirmDialog.tsx";
import { DescriptionList } from "../../src/DescriptionList.tsx";
import { EmptyState } from "../../src/EmptyState.tsx";
import { LoadingModal } from "../../src/LoadingModal.tsx";
import { Toolbar } from "../../src/Page.tsx";
import { Progress } from "../../src/Progress.tsx";
import { SegmentedControl } from "../../src/SegmentedControl.tsx";
import { StatGrid, StatTile } from "../../src/StatTile.tsx";
import { Stepper } from "../../src/Stepper.tsx";
import { Tabs } from "../../src/Tabs.tsx";
import { notice, toast } from "../../src/toast.ts";

/**
 * `as const` keeps the exact names, which a plain `string[]` would lose. The badges below use all
 * five, while the banners skip the first, so "neutral" has no banner here.
 */
const TONES = ["neutral", "info", "success", "warning", "danger"] as const;
const VIEWS = [
  { value: "runs", label: "Pay runs", count: 7 },
  { value: "eps", label: "EPS" },
];
/**
 * The `null` covers a row that has a label but no figure.
 */
const FIGURES = [
  { label: "Gross pay", value: "£2,500.00" },
  { label: "Student loan", value: null },
  { label: "Net pay", value: "£2,018.40", strong: true },
];

export function Display() {
  const confirm = useConfirm();
  const [view, setView] = useState("runs");
  // Nothing sets this back to false, so the loading dialog stays open until the page is loaded
  // again.
  const [waiting, setWaiting] = useState(false);

  // Waits for the user's answer. A truthy one shows the "Deleted" toast, and any other ends in the
  // notice. Nothing is really deleted, so the question can be asked again and again.
  async function remove() {
    const question = { title: "Delete the pay run?", message: "This can't be undone." };
    if (await confirm({ ...question, confirmLabel: "Delete pay run", danger: true })) {
      toast.success("Deleted");
    } else notice.info("Kept\nNothing was changed.");
  }

  return (
    <Tabs label="Views" tabs={VIEWS} value={view} onChange={setView}>
      <StatGrid>
        <StatTile label="Employees" value="12" icon={Users} hint="1 starter" />
        <StatTile label="Gross pay" value="£38,420.50" />
        <StatTile label="Due to HMRC" value="£11,204.16" hint="By 22/11/2026" tone="warning" />
      </StatGrid>
      <Toolbar>
        <Button variant="primary" icon={Plus}>
          New pay run
        </Button>
        <Button onClick={() => setWaiting(true)}>Wait</Button>
        <Button variant="danger" onClick={remove}>
          Delete
        </Button>
        <Button disabled>Disabled</Button>
        <IconButton label="Download" icon={Download} />
        <SegmentedControl label="View" options={VIEWS} value={view} onChange={setView} />
        {TONES.map((tone) => (
          <Badge key={tone} tone={tone} dot>
            {tone}
          </Badge>
        ))}
      </Toolbar>
      <div className="grid grid-cols-3 gap-5">
        <div className="flex flex-col gap-2">
          {TONES.slice(1).map((tone) => (
            <Banner key={tone} tone={tone} actions={<Button size="sm">Open</Button>}>
              HMRC has answered.
            </Banner>
          ))}
        </div>
        <Card title="Payslip">
          <DescriptionList items={FIGURES} />
          <Progress label="Payslips" value={3} max={12} detail="3 of 12" />
        </Card>
        <Card>
          <EmptyState title="No pay runs yet" description="Start with the first payday." compact />
        </Card>
      </div>
      <Stepper label="Steps" steps={["Employees", "Payments", "Review"]} current={1} />
      <LoadingModal isOpen={waiting} />
    </Tabs>
  );
}
