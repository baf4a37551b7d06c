/*
 * Uploads a schema set, made up of an XSD and its compiled rules, for one tax year and kind.
 * Choosing a file stores its text and fills in the year and RIM label from its namespace, and both
 * stay editable. Saving checks the entries, sends them and reports through the message object
 * given by the parent, whose line is rendered here.
 */
import { TAX_YEAR_LABEL } from "@quorvex/contracts/api/admin/taxYears";
import { deriveSchemaMeta } from "@quorvex/rules/rti/schemaNamespace";
import { Button } from "@quorvex/ui/Button";
import { Form, FormGrid } from "@quorvex/ui/Form";
import { Toolbar } from "@quorvex/ui/Page";
import { TextInput } from "@quorvex/ui/TextInput";
import { useState } from "react";
import type { useMessage } from "../../shared/components/useMessage.tsx";
import { type Kind, KINDS } from "./kinds.ts";
import { type TextFile, TextFileButton } from "./TextFileButton.tsx";
import { ENDPOINTS } from "./validatorApi.ts";

interface Fields {
  taxYear: string;
  rim: string;
  xsd?: TextFile;
  xslt?: TextFile;
}

/**
 * Shared with SchemaManager, because a removal can change the version just as an upload can.
 */
export const followedText = (taxYear: string, version: number) =>
  `The tax year ${taxYear} now uses RTI namespace version ${version}, as its schema does.`;

/**
 * Has no file keys, so setting it also forgets the chosen files and the buttons go back to their
 * first text.
 */
const EMPTY: Fields = { taxYear: "", rim: "" };

interface Props {
  kind: Kind;
  message: ReturnType<typeof useMessage>;
}

export function SchemaUploadForm({ kind, message }: Props) {
  const { rootElement } = KINDS[kind];
  const [upload, { isLoading }] = ENDPOINTS[kind].upsert.useMutation();
  const [{ taxYear, rim, xsd, xslt }, setFields] = useState(EMPTY);
  // Merges into the latest state, not the state at the time of rendering: a file is read
  // asynchronously, and text typed meanwhile must not be lost.
  const change = (changes: Partial<Fields>) => setFields((fields) => ({ ...fields, ...changes }));
  // Returns the reader for one file slot. The derived values are spread into the same change, so
  // what they contain replaces a year or label already typed.
  const keep = (slot: "xsd" | "xslt") => (file: TextFile) =>
    change({ [slot]: file, ...deriveSchemaMeta(rootElement, file.text) });

  async function save() {
    // The checks stop at the first problem, so a wrong year is reported before a missing file.
    if (!TAX_YEAR_LABEL.test(taxYear)) {
      message.error('Tax year must be "YY-YY" (e.g. 28-29).');
    } else if (!xsd || !xslt) {
      // Past this branch both files are known to be present, which lets the code below use their
      // text without further tests.
      message.error("Choose both the .xsd and the .xslt file.");
    } else {
      // Unwrapping the upload throws on failure, so the success text and the reset below are
      // skipped and the entries stay for another try.
      await message.attempt("Save failed", async () => {
        const stored = await upload({
          taxYear,
          rim,
          xsd: xsd.text,
          xslt: xslt.text,
        }).unwrap();
        // The separating space belongs to the optional part, so the message has no trailing blank
        // when the version is null. Otherwise it reads "Saved schema for 28-29. The tax year 28-29
        // now uses RTI namespace version" and so on.
        const followed =
          stored.yearVersion === null ? "" : ` ${followedText(taxYear, stored.yearVersion)}`;
        message.success(`Saved schema for ${taxYear}.${followed}`);
        setFields(EMPTY);
      });
    }
  }

  return (
    <Form onSubmit={save} className="border-t p-5">
      <h3 className="font-semibold">Add / update a schema set</h3>
      <FormGrid columns={3}>
        <TextInput
          label="Tax year"
          placeholder="28-29"
          value={taxYear}
          onChange={(text) => change({ taxYear: text })}
        />
        <TextInput
          label="RIM label"
          placeholder="RTI RIM 2029 v1-0"
          value={rim}
          onChange={(text) => change({ rim: text })}
        />
      </FormGrid>
      <Toolbar>
        <TextFileButton extensions=".xsd" onRead={keep("xsd")} onFailure={message.error}>
          {xsd ? `XSD: ${xsd.name}` : "Choose .xsd"}
        </TextFileButton>
        <TextFileButton extensions=".xslt,.xsl" onRead={keep("xslt")} onFailure={message.error}>
          {xslt ? `XSLT: ${xslt.name}` : "Choose .xslt"}
        </TextFileButton>
        <Button type="submit" className="ml-auto">
          {isLoading ? "Saving…" : "Save schema"}
        </Button>
      </Toolbar>
      {message.line}
      <p className="text-xs text-muted">
        Tax year &amp; RIM label are auto-filled from the schema's namespace (editable). Only the{" "}
        <code>{rootElement}-*.xsd</code> and <code>{rootElement}-*.xslt</code> from the HMRC RIM zip
        are needed.
      </p>
    </Form>
  );
}
