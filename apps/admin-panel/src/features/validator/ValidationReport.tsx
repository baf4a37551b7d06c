/*
 * Presents a validation result from top to bottom: the verdict, warnings about the schema set that
 * was used, then one section for each of the three checks. The warnings don't depend on the
 * verdict, so a valid document can still carry them.
 */
import type { ValidationResult } from "@quorvex/contracts/api/admin/validator";
import { Banner } from "@quorvex/ui/Banner";
import { CircleX } from "lucide-react";
import { CheckSection } from "./CheckSection.tsx";
import type { Kind } from "./kinds.ts";

interface Props {
  kind: Kind;
  result: ValidationResult;
}

function ResultBanner({ kind, result }: Props) {
  if (result.valid) {
    return (
      <Banner tone="success" title={`Valid ${kind}`}>
        {`Passed schema (XSD) and business rules — ${result.rim}.`}
      </Banner>
    );
  }
  // Input that can't be parsed gets its own words, since it never was a readable document of this
  // kind.
  const [title, line] = result.wellFormed
    ? [`Invalid ${kind}`, "See the errors below."]
    : ["Not well-formed XML", "The input could not be parsed as XML."];
  return (
    <Banner tone="danger" icon={CircleX} title={title}>
      {line}
    </Banner>
  );
}

export function ValidationReport({ kind, result }: Props) {
  // The detected year is used only on a mismatch. A document declaring 27-28 but checked against
  // 28-29 brings the advice to select 27-28.
  const { taxYear, detectedTaxYear } = result;
  return (
    <div className="flex flex-col gap-3">
      <ResultBanner kind={kind} result={result} />
      {result.yearMismatch && (
        <Banner tone="warning" title="Version mismatch">
          {`This ${kind} declares tax year ${detectedTaxYear}, but you validated against ${taxYear}. Select ${detectedTaxYear} and re-run for accurate results.`}
        </Banner>
      )}
      {result.source === "bundled" && (
        <Banner tone="neutral">
          Checked with the bundled set, which is Quorvex's own reading of HMRC's rules and not
          HMRC's files. Live pay runs need HMRC's release: upload it below.
        </Banner>
      )}
      <CheckSection title="GovTalk envelope (XSD)" check={result.envelope} columns="lines" />
      <CheckSection title="Schema (XSD)" check={result.xsd} columns="lines" />
      <CheckSection title="Business rules (Schematron)" check={result.schematron} columns="rules" />
    </div>
  );
}
