/*
 * Lets an administrator check pasted or uploaded XML for one kind, FPS or EPS. The text and the
 * selected tax year are held here and go together to the kind's validate mutation, whose answer
 * feeds the report. Loading a file fills the text and may change the year, but validation starts
 * only with the button. `KINDS` and `ENDPOINTS` supply what differs between the kinds, so both
 * share this component.
 */
import type { SchemaVersion } from "@quorvex/contracts/api/admin/validator";
import { declaredTaxYear } from "@quorvex/rules/rti/schemaNamespace";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Page, PageHeader, Toolbar } from "@quorvex/ui/Page";
import { Textarea } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { LoadFailure } from "../../shared/components/LoadFailure.tsx";
import { useMessage } from "../../shared/components/useMessage.tsx";
import { type Kind, KINDS } from "./kinds.ts";
import { SchemaManager } from "./SchemaManager.tsx";
import { type TextFile, TextFileButton } from "./TextFileButton.tsx";
import { ValidationReport } from "./ValidationReport.tsx";
import { ENDPOINTS } from "./validatorApi.ts";

/**
 * Selected before the list of versions has arrived, when the select can only show it as its
 * placeholder.
 */
const FIRST_SELECTED_YEAR = "26-27";

/**
 * With `current` set, 26-27 and "RTI RIM 2027 v1-0" give "26-27 — RTI RIM 2027 v1-0 (current)".
 */
const optionOf = ({ taxYear, rim, current }: SchemaVersion) => ({
  value: taxYear,
  label: `${taxYear} — ${rim}${current ? " (current)" : ""}`,
});

export function ValidatorPage({ kind }: { kind: Kind }) {
  const { rootElement, fullName } = KINDS[kind];
  const versions = ENDPOINTS[kind].versions.useQuery();
  const [validate, validation] = ENDPOINTS[kind].validate.useMutation();
  const [taxYear, setTaxYear] = useState(FIRST_SELECTED_YEAR);
  const [xml, setXml] = useState("");
  const message = useMessage();

  // The text is set first, so it appears whatever year it declares. A file for 25-26 moves the
  // selection there only if the loaded versions include 25-26. With an unknown year, or while the
  // list is absent, the selection stays.
  function load({ text }: TextFile) {
    setXml(text);
    const declared = declaredTaxYear(rootElement, text);
    const known = versions.data?.find((version) => version.taxYear === declared);
    if (known) setTaxYear(known.taxYear);
  }

  // `unwrap` turns a failed request into a rejection, which `attempt` needs in order to notice it.
  const run = () => message.attempt("Validation failed", () => validate({ xml, taxYear }).unwrap());

  return (
    <Page>
      <PageHeader
        title={`${kind} Validator`}
        description={`Validate ${fullName} against HMRC's official RIM schema (XSD) and business rules (Schematron). Runs fully offline.`}
      />
      <LoadFailure query={versions} />
      <Card>
        <Toolbar className="items-end">
          <CustomSelect
            label="Tax year / RIM"
            className="w-80 max-w-full"
            options={versions.data?.map(optionOf)}
            placeholder={taxYear}
            value={taxYear}
            onChange={setTaxYear}
          />
          <TextFileButton extensions=".xml" onRead={load} onFailure={message.error}>
            Upload XML
          </TextFileButton>
          <Button variant="primary" disabled={xml.trim() === ""} onClick={run}>
            {validation.isLoading ? "Validating…" : "Validate"}
          </Button>
          {xml && (
            <Button variant="ghost" className="ml-auto" onClick={() => setXml("")}>
              clear
            </Button>
          )}
        </Toolbar>
        <Textarea
          label={`${kind} XML`}
          hideLabel
          rows={12}
          spellCheck={false}
          inputClassName="font-mono text-xs"
          placeholder={`Paste ${kind} XML here (full GovTalkMessage or IRenvelope)…`}
          value={xml}
          onChange={setXml}
        />
      </Card>
      {message.line}
      {validation.isSuccess && <ValidationReport kind={kind} result={validation.data} />}
      <SchemaManager kind={kind} />
    </Page>
  );
}
