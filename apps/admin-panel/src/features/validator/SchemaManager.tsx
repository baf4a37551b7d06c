/*
 * Lists the schema sets of one submission kind, removes uploaded ones after a confirmation and
 * offers the form for a new upload. The table's remove button calls back into SchemaManager, which
 * opens the dialog and runs the mutation once it is confirmed. Removal and upload share one
 * message object, whose line is rendered by the form. The warning above the table looks at both
 * kinds, whichever one is being managed.
 */
import type { SchemaVersion } from "@quorvex/contracts/api/admin/validator";
import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { Trash2 } from "lucide-react";
import { useConfirm } from "../../shared/components/useConfirm.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { formatDate } from "../../shared/formats.ts";
import { type Kind, KINDS } from "./kinds.ts";
import { followedText, SchemaUploadForm } from "./SchemaUploadForm.tsx";
import { ENDPOINTS } from "./validatorApi.ts";

/**
 * Built by a function because the last column needs the page's callback.
 */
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
      // Only an uploaded set can be removed. For a bundled one the expression is false, which
      // React renders as an empty cell.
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

/**
 * Years with an uploaded set; the bundled ones don't count as stored.
 */
const storedYears = (schemas: readonly SchemaVersion[]) =>
  schemas.filter(({ source }) => source === "db").map(({ taxYear }) => taxYear);

/** Names each year of which only one of the two releases is stored. */
function MissingReleases() {
  const { data: fps } = ENDPOINTS.FPS.schemas.useQuery();
  const { data: eps } = ENDPOINTS.EPS.schemas.useQuery();
  // Waits for both lists. Comparing with one that hasn't loaded would report each stored year of
  // the other as missing.
  if (!fps || !eps) return null;
  const [fpsYears, epsYears] = [storedYears(fps), storedYears(eps)];
  // Compares in both directions. With FPS stored for 27-28 and 28-29 but EPS only for 28-29, the
  // result is "the EPS of 27-28"; a year stored for neither kind isn't named.
  const missing = [
    ...fpsYears.filter((year) => !epsYears.includes(year)).map((year) => `the EPS of ${year}`),
    ...epsYears.filter((year) => !fpsYears.includes(year)).map((year) => `the FPS of ${year}`),
  ];
  if (missing.length === 0) return null;
  return (
    <Banner tone="warning" className="m-5" title={`Still missing: ${missing.join(", ")}`}>
      In live mode nothing of this kind and year can be sent until HMRC's release is stored here. If
      HMRC's pack has no compiled rules (<code>.xslt</code>) for it, ask HMRC's software developers
      support team for them.
    </Banner>
  );
}

export function SchemaManager({ kind }: { kind: Kind }) {
  // Until the list arrives the table is rendered with no rows.
  const { data: schemas = [] } = ENDPOINTS[kind].schemas.useQuery();
  const [remove] = ENDPOINTS[kind].remove.useMutation();
  const confirm = useConfirm();
  const message = useMessage();

  // Only opens the dialog; nothing is removed until onConfirm runs.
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
      // Running inside attempt lets a failure be reported under "Delete failed" in the form's
      // message line.
      onConfirm: () =>
        message.attempt("Delete failed", async () => {
          // A mutation's promise resolves even when the request fails. Unwrapping makes it throw,
          // which attempt needs to notice the failure.
          const { yearVersion } = await remove(taxYear).unwrap();
          // A removal can change which namespace version the year uses. Null means there is no
          // such change to report, and then no success text is shown.
          if (yearVersion !== null) message.success(followedText(taxYear, yearVersion));
        }),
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
      <MissingReleases />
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
