/*
 * Shows the outcome of one validation check as a card: a badge for the result and, if there are
 * errors, a table of them. The caller picks the column set that suits the check, by line for XSD
 * errors or by rule and location for Schematron ones.
 */
import type { CheckResult } from "@quorvex/contracts/api/admin/validator";
import type { RuleError, XsdError } from "@quorvex/contracts/rtiCheck";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { type Column, Table } from "@quorvex/ui/Table";
import { NONE } from "../../shared/formats.ts";

/**
 * Joins both error shapes so that one table type serves all checks.
 */
type Finding = XsdError & RuleError;
/**
 * Findings can be identical, so their position is the row key.
 */
type Row = Finding & { index: number };

const MESSAGE: Column<Row> = {
  key: "message",
  header: "Message",
  cell: ({ message }) => <span className="whitespace-normal wrap-anywhere">{message}</span>,
};

/**
 * A line is replaced only when it is null or undefined, so 0 would be shown; an empty rule number
 * or location also gives way to the placeholder.
 */
const COLUMNS = {
  lines: [{ key: "line", header: "Line", width: 80, cell: ({ line }) => line ?? NONE }, MESSAGE],
  rules: [
    { key: "rule", header: "Rule", width: 80, cell: ({ number }) => number || NONE },
    {
      key: "location",
      header: "Location",
      cell: ({ location }) => (
        <code className="text-xs whitespace-normal wrap-anywhere">{location || NONE}</code>
      ),
    },
    MESSAGE,
  ],
} satisfies Record<string, Column<Row>[]>;

/**
 * The order matters: a check that didn't run must read as skipped, whatever valid says. One error
 * gives "1 error", two give "2 errors".
 */
function Outcome({ ran, valid, errors }: CheckResult<Finding>) {
  if (!ran) return <Badge className="border bg-transparent">skipped</Badge>;
  if (valid) return <Badge tone="success">passed</Badge>;
  return <Badge>{`${errors.length} ${errors.length === 1 ? "error" : "errors"}`}</Badge>;
}

interface Props {
  title: string;
  check: CheckResult<Finding>;
  columns: keyof typeof COLUMNS;
}

export function CheckSection({ title, check, columns }: Props) {
  return (
    <Card flush title={title} actions={<Outcome {...check} />}>
      {check.errors.length > 0 && (
        <Table
          label={title}
          rows={check.errors.map((error, index) => ({ ...error, index }))}
          rowKey={({ index }) => String(index)}
          columns={COLUMNS[columns]}
          pageSize={50}
        />
      )}
    </Card>
  );
}
