import type { SchemaVersion } from "@quorvex/contracts/api/admin/validator";
import { Badge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { Trash2 } from "lucide-react";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDate } from "../../shared/formats.ts";
import { type Kind, KINDS } from "./kinds.ts";
import { SchemaUploadForm } from "./SchemaUploadForm.tsx";
import { ENDPOINTS } from "./validatorApi.ts";

function columns(onRemove: (taxYear: string) => void): Column<SchemaVersion>[] {
  return [
    {
      key: "taxYear",
      header: "Tax year",
      cell: ({ taxYear, current }) => (
        <span className="font-medium tabular-nums">
          {taxYear} {current && <Badge className="ml-1 border bg-transparent">current</Badge>}
        </span>
      ),
    },
    { key: "rim", header: "RIM", cell: ({ rim }) => rim },
    {
      key: "source",
      header: "Source",
      cell: ({ source }) => <Badge tone={source === "db" ? "info" : "neutral"}>{source}</Badge>,
    },
    { key: "updated", header: "Updated", cell: ({ updatedAt }) => formatDate(updatedAt) },
    {
      key: "remove",
      header: "Remove",
      hideHeader: true,
      align: "right",
      cell: ({ source, taxYear }) =>
        source === "db" && (
          <IconButton
            size="sm"
            icon={Trash2}
            label={`Remove ${taxYear}`}
            onClick={() => onRemove(taxYear)}
          />
        ),
    },
  ];
}

export function SchemaManager({ kind }: { kind: Kind }) {
  const { data: schemas = [] } = ENDPOINTS[kind].schemas.useQuery();
  const [remove] = ENDPOINTS[kind].remove.useMutation();
  const confirm = useConfirm();
  const message = useMessage();

  const askToRemove = (taxYear: string) =>
    confirm.ask({
      title: "Remove schema set",
      description: (
        <>
          <p>{`Remove the uploaded schema for ${taxYear}? It falls back to the bundled one if present; otherwise the year is removed from the validator.`}</p>
          <p className="mt-2">
            In live mode no pay run of that year becomes ready without an uploaded set.
          </p>
        </>
      ),
      confirmLabel: "Remove",
      tone: "danger",
      onConfirm: () => message.attempt("Delete failed", () => remove(taxYear).unwrap()),
    });

  return (
    <Card
      flush
      title="Schema sets"
      description={
        <>
          Add a new HMRC RIM year by uploading its <code>{KINDS[kind].rootElement}.xsd</code> +
          compiled Schematron <code>.xslt</code>. Uploaded (DB) sets override the bundled ones — no
          deploy needed.
        </>
      }
    >
      <Table
        label="Schema sets"
        rows={schemas}
        rowKey={({ taxYear }) => taxYear}
        columns={columns(askToRemove)}
      />
      <SchemaUploadForm kind={kind} message={message} />
      {confirm.dialog}
    </Card>
  );
}
