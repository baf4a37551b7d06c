import type { CompanyInput } from "@quorvex/contracts/api/companies";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { Progress } from "@quorvex/ui/Progress";
import { useState } from "react";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { ImportTable } from "../../employeeImport/core/table.ts";
import { FileStep } from "../../employeeImport/FileStep.tsx";
import { PreviewStep } from "../../employeeImport/PreviewStep.tsx";
import { useChosenFile } from "../../employeeImport/useChosenFile.ts";
import { WizardFrame } from "../../employeeImport/WizardFrame.tsx";
import { FIELD_GROUPS, fieldLabel } from "../companyFields.ts";
import { texts } from "../texts.ts";
import {
  autoMatchCompanyHeaders,
  buildCompanyRows,
  type ColumnMatches,
  type CompanyImportRow,
  NO_COLUMN,
} from "./companyRows.ts";
import { ImportResult } from "./ImportResult.tsx";
import { type CompanyImportResult, runCompanyImport } from "./runCompanyImport.ts";

const STEPS = ["file", "preview", "mapping", "result"] as const;
const GROUPS = [
  ["company", FIELD_GROUPS.company],
  ["tax", FIELD_GROUPS.tax],
  ["contact", FIELD_GROUPS.contact],
  ["other", ["payeReferenceFull"]],
] as const;

/** An unknown company type is sent as it is, for the server to refuse. */
const create = (payload: CompanyImportRow["payload"]) =>
  companiesAPI.create(payload as CompanyInput);

type Props = { format: "CSV" | "Excel"; onImported: () => void; onClose: () => void };

export function CompanyImportWizard({ format, onImported, onClose }: Props) {
  const t = useT(texts);
  const [step, setStep] = useState<(typeof STEPS)[number]>("file");
  const [table, setTable] = useState<ImportTable>({ headers: [], rows: [] });
  const [matches, setMatches] = useState<ColumnMatches>({});
  const [percent, setPercent] = useState(0);
  const [result, setResult] = useState<CompanyImportResult>();
  const matchesIn = (headers: readonly string[]) =>
    autoMatchCompanyHeaders(headers, (field) => fieldLabel(field, t));
  const chosen = useChosenFile(
    format,
    (read) => {
      setTable(read);
      setMatches(matchesIn(read.headers));
      setStep("preview");
    },
    (cells) => Object.keys(matchesIn(cells)).length,
  );
  const run = useAction(async () => {
    setStep("result");
    setResult(await runCompanyImport(buildCompanyRows(table, matches), create, setPercent));
    onImported();
  });

  const mainButton = {
    file: { children: t("common.next"), disabled: !chosen.file, onClick: chosen.read },
    preview: {
      children: t("common.next"),
      disabled: table.rows.length === 0,
      onClick: () => setStep("mapping"),
    },
    mapping: { children: t("importWizard.start"), onClick: () => run.run() },
    result: { children: t("common.done"), disabled: run.pending, onClick: onClose },
  }[step];
  const previous = step === "result" ? undefined : STEPS[STEPS.indexOf(step) - 1];

  return (
    <WizardFrame
      title={t("importWizard.companyTitle", { format })}
      steps={STEPS}
      step={step}
      busy={run.pending || chosen.progress !== undefined}
      next={<Button variant="primary" {...mainButton} />}
      onBack={previous && (() => setStep(previous))}
      onClose={onClose}
    >
      {step === "file" && (
        <FileStep
          format={format}
          chosen={chosen}
          label={t("importWizard.companyFile")}
          hint={t("importWizard.companyFileHint")}
        />
      )}
      {step === "preview" && <PreviewStep table={table} />}
      {step === "mapping" && (
        <ColumnChoices headers={table.headers} matches={matches} onChange={setMatches} />
      )}
      {run.pending && (
        <Progress
          label={t("importWizard.processingData")}
          value={percent}
          detail={t("importWizard.percentDone", { p: percent })}
          className="my-8"
        />
      )}
      {result && <ImportResult result={result} />}
    </WizardFrame>
  );
}

type ChoicesProps = {
  headers: string[];
  matches: ColumnMatches;
  onChange: (matches: ColumnMatches) => void;
};

function ColumnChoices({ headers, matches, onChange }: ChoicesProps) {
  const t = useT(texts);
  const options = [
    { value: NO_COLUMN, label: t("importWizard.noColumn") },
    ...[...new Set(headers)].map((header) => ({ value: header, label: header })),
  ];
  const hasType = (matches.companyType ?? NO_COLUMN) !== NO_COLUMN;
  const groups = GROUPS.map(([group, fields]) => (
    <FormSection key={group} title={t(`importWizard.groups.${group}`)}>
      <FormGrid columns={4}>
        {fields.map((field) => (
          <CustomSelect
            key={field}
            compact
            label={fieldLabel(field, t)}
            options={options}
            value={matches[field] ?? NO_COLUMN}
            onChange={(header) => onChange({ ...matches, [field]: header })}
          />
        ))}
      </FormGrid>
    </FormSection>
  ));
  return (
    <>
      {!hasType && <Banner tone="warning">{t("importWizard.companyTypeWords")}</Banner>}
      {groups}
    </>
  );
}
