/*
 * Lists the stored tax year documents and lets an operator open, clone or publish one. Cloning
 * leads straight to the editor of the new draft. Publishing goes through a dialog: the button in a
 * row stores that row in state, the dialog shows its preview, and confirming sends the request.
 * Errors and successes of both actions appear in one message line above the table.
 */
import type { TaxYearView } from "@quorvex/contracts/api/admin/taxYears";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import { CalendarRange, Plus } from "lucide-react";
import { useState } from "react";
import { Link, useNavigate } from "react-router";
import { viewOf } from "../../shared/api/failure.ts";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDateTime, NONE } from "../../shared/formats.ts";
import { NewYearForm } from "./NewYearForm.tsx";
import { PublishDialog } from "./PublishDialog.tsx";
import { StatusBadge } from "./StatusBadge.tsx";
import {
  useCloneTaxYearMutation,
  useGetTaxYearsQuery,
  usePublishTaxYearMutation,
} from "./taxConfigApi.ts";

/**
 * Shared by the link, the row click and the jump to a fresh clone, so that they lead to the same
 * place.
 */
const editorOf = ({ _id }: TaxYearView) => `/tax-years/${_id}`;

/**
 * The publish button just reports its row. An active document has no button, since it is the one
 * in use already.
 */
function columns(onPublish: (document: TaxYearView) => void): Column<TaxYearView>[] {
  return [
    {
      key: "taxYear",
      header: "Tax year",
      // A real link beside the row click, so that the editor can also be opened by keyboard or in
      // a new tab.
      cell: (row) => (
        <Link to={editorOf(row)} className="link whitespace-nowrap tabular-nums">
          {row.taxYear}
        </Link>
      ),
    },
    { key: "status", header: "Status", cell: ({ status }) => <StatusBadge status={status} /> },
    { key: "version", header: "Version", cell: ({ version }) => `v${version}` },
    { key: "note", header: "Note", className: "text-muted", cell: ({ note }) => note || NONE },
    { key: "published", header: "Published", cell: (row) => formatDateTime(row.publishedAt) },
    { key: "updated", header: "Updated", cell: (row) => formatDateTime(row.updatedAt) },
    {
      key: "actions",
      header: "Actions",
      hideHeader: true,
      align: "right",
      // Publishing an archived document is how a year is rolled back.
      cell: (row) =>
        row.status !== "active" && (
          <Button size="sm" onClick={() => onPublish(row)}>
            {row.status === "draft" ? "Publish…" : "Publish again…"}
          </Button>
        ),
    },
  ];
}

/**
 * With no documents the New tax year button is disabled as well, because a new year is always a
 * copy of an existing one.
 */
const NO_YEARS = (
  <EmptyState
    icon={CalendarRange}
    title="No tax years yet"
    description="The payroll is using its built-in rates. Run the admin seed to copy them here."
  />
);

export default function TaxConfigListPage() {
  const navigate = useNavigate();
  const documents = useGetTaxYearsQuery();
  const [clone] = useCloneTaxYearMutation();
  const [publish, { isLoading: publishing }] = usePublishTaxYearMutation();
  const [isAdding, setIsAdding] = useState(false);
  // The row whose publish dialog is open, or null when it is closed.
  const [previewed, setPreviewed] = useState<TaxYearView | null>(null);
  const message = useMessage();

  const onClone = (years: { sourceYear: string; newYear: string }) =>
    message.attempt("Could not create tax year", async () => {
      // unwrap throws when the clone is refused, so the page is left only if there is a new
      // document to open.
      await navigate(editorOf(await clone(years).unwrap()));
    });

  // Runs when the dialog is confirmed, with the row that was previewed, so what is published is
  // the document that the operator looked at.
  async function onPublish({ _id, taxYear }: TaxYearView) {
    await message.attempt("Publish failed", async () => {
      // Without unwrap a refused request would resolve like any other, and the success message
      // would follow it.
      await publish(_id).unwrap();
      message.success(`Published tax year ${taxYear}.`);
    });
    // Stands after the attempt and not inside it, where a throw from unwrap would skip it and
    // leave the dialog open.
    setPreviewed(null);
  }

  // The form for a new year needs the loaded documents for its choices, and the dialog exists only
  // while a row is previewed. Opening the dialog therefore mounts it anew and fetches a new
  // preview.
  return (
    <Page>
      <PageHeader
        title="Tax Year Config"
        description="Rates and thresholds. The payroll uses the active document of each year."
        actions={
          <Button
            variant={isAdding ? "secondary" : "primary"}
            icon={Plus}
            disabled={!documents.data?.length}
            onClick={() => setIsAdding(true)}
          >
            New tax year
          </Button>
        }
      />
      {message.line}
      {isAdding && documents.data && (
        <NewYearForm
          documents={documents.data}
          onClone={onClone}
          onClose={() => setIsAdding(false)}
        />
      )}
      <Card flush>
        <DataView {...viewOf(documents)} empty={NO_YEARS}>
          {(rows) => (
            <Table
              label="Tax years"
              rows={rows}
              rowKey={({ _id }) => _id}
              columns={columns(setPreviewed)}
              onRowClick={(row) => navigate(editorOf(row))}
            />
          )}
        </DataView>
      </Card>
      {previewed && (
        <PublishDialog
          id={previewed._id}
          taxYear={previewed.taxYear}
          publishing={publishing}
          onClose={() => setPreviewed(null)}
          onConfirm={() => onPublish(previewed)}
        />
      )}
    </Page>
  );
}
