import type { ColumnMapping } from "@quorvex/contracts/hoursImport";
import { hasIdColumn, hasNameColumn } from "@quorvex/rules/hoursImport/columns/idColumn";
import { DATE_FORMATS, HOURS_FORMATS, LAYOUTS } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { DateInput } from "@quorvex/ui/DateInput";
import { FormGrid } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { Choice } from "./Choice.tsx";
import type { Stage, StageProps, UploadedFile } from "./stageTypes.ts";
import { errorText } from "./importTexts.ts";
import {
  lacksAnswer,
  lacksCodes,
  settledColumns,
} from "@quorvex/rules/hoursImport/columns/mappingEdits";
import { ColumnsTable, PayCodesTable } from "./MappingTables.tsx";
import { asksPeople, hasOpenNames } from "./peopleOfNames.ts";
import { PeopleTable } from "./PeopleTable.tsx";
import { StageForm } from "./StageForm.tsx";
import { hasAnswers, runMapping, uploadFile } from "./stages.ts";
import { texts } from "./texts.ts";

export const MAPPING_NAME_MAX = 60;

function FormatFields({
  mapping,
  onChange,
}: {
  mapping: ColumnMapping;
  onChange: (mapping: ColumnMapping) => void;
}) {
  const t = useT(texts);
  const { format } = mapping;
  const setFormat = (patch: Partial<ColumnMapping["format"]>) =>
    onChange({ ...mapping, format: { ...format, ...patch } });
  return (
    <>
      <Choice
        label={t("timesheetImport.mapping.layout")}
        values={LAYOUTS}
        value={mapping.layout}
        labelOf={(one) => t(`timesheetImport.mapping.layouts.${one}`)}
        onChange={(layout) => onChange({ ...mapping, layout })}
      />
      <Choice
        label={t("timesheetImport.mapping.dateFormat")}
        values={DATE_FORMATS}
        value={format.dateFormat}
        labelOf={String}
        onChange={(dateFormat) => setFormat({ dateFormat })}
      />
      <Choice
        label={t("timesheetImport.mapping.hoursFormat")}
        values={HOURS_FORMATS}
        value={format.hoursFormat}
        labelOf={(one) => t(`timesheetImport.mapping.hoursFormats.${one}`)}
        onChange={(hoursFormat) => setFormat({ hoursFormat })}
      />
      <Choice
        label={t("timesheetImport.mapping.decimal")}
        values={["dot", "comma"] as const}
        value={format.decimal ?? "dot"}
        labelOf={(one) => t(`timesheetImport.mapping.decimals.${one}`)}
        onChange={(decimal) => setFormat({ decimal })}
      />
    </>
  );
}

function focusOn(element: HTMLElement | null): void {
  element?.focus();
}

export function MappingStage({
  companyId,
  paymentDate: payDate,
  uploaded,
  setStage,
}: StageProps & { uploaded: UploadedFile }) {
  const t = useT(texts);
  const { file, period } = uploaded.import;
  // The server finds the names once their column is chosen, and the table appears above the columns.
  const [hadPeople] = useState(uploaded.people !== undefined);
  const form = useForm(
    { ...uploaded.input, saveAs: uploaded.input.saveAs ?? "" },
    ({ start, end, mapping }) => ({
      start: !start && t("timesheetImport.mapping.dateRequired"),
      end: !end && t("timesheetImport.mapping.dateRequired"),
      mapping:
        (lacksAnswer(mapping, settledColumns(mapping, uploaded)) ||
          lacksCodes(mapping, uploaded.codes)) &&
        t("timesheetImport.mapping.answerRequired"),
    }),
  );
  const request = useAction(async (next: () => Promise<Stage>) => setStage(await next()), {
    onError: "inline",
  });
  const { mapping, freq } = form.values;
  const { mapping: given } = uploaded.input;
  function setMapping(next: ColumnMapping) {
    request.clearError();
    form.set("mapping", next);
  }
  const editing = { mapping, onChange: setMapping };
  const check = form.submit((input) =>
    request.attempt(async () => {
      const next = await runMapping(companyId, uploaded, input);
      // The server has found pay codes or names to ask about.
      if (next.name === "mapping") form.set("mapping", next.uploaded.input.mapping);
      return next;
    }),
  );
  const before = { ...uploaded, input: form.values };
  // Another sheet can be for another week, so only the other answers stay.
  const beforeSheet = { ...before, suggestedDays: form.values };
  const readSheet = (sheet: string) =>
    request.run(() =>
      uploadFile(
        companyId,
        {
          file: uploaded.file,
          payDate,
          freq,
          isFreqGuessed: uploaded.isFreqChosen ? undefined : "1",
          arrears: period?.arrears,
          sheet,
        },
        beforeSheet,
      ),
    );

  return (
    <StageForm
      onSubmit={check}
      isChanged={form.isChanged || hasAnswers(uploaded)}
      error={errorText(t, request.error)}
      footer={
        <>
          <span className="mr-auto truncate text-sm text-muted">{file?.name}</span>
          <BackButton onClick={() => setStage({ name: "file", before })} />
          <Button type="submit" variant="primary">
            {t("timesheetImport.mapping.run")}
          </Button>
        </>
      }
    >
      {uploaded.suggestion.beta && (
        <Banner tone="warning">{t("timesheetImport.mapping.beta")}</Banner>
      )}
      {!hasIdColumn(mapping) && !hasNameColumn(mapping) && (
        <Banner tone="warning">{t("timesheetImport.mapping.noIds")}</Banner>
      )}
      {lacksCodes(mapping, uploaded.codes) && (
        <Banner tone="warning">{t("timesheetImport.mapping.codesOpen")}</Banner>
      )}
      <FormGrid columns={4}>
        <DateInput label={t("timesheetImport.mapping.start")} {...form.field("start")} />
        <DateInput label={t("timesheetImport.mapping.end")} {...form.field("end")} />
        <TextInput
          className="@md:col-span-2"
          label={t("timesheetImport.mapping.saveAs")}
          placeholder={t("timesheetImport.mapping.saveAsHint")}
          maxLength={MAPPING_NAME_MAX}
          {...form.field("saveAs")}
        />
        <FormatFields {...editing} />
        {file?.sheets && file.sheets.length > 1 && (
          <Choice
            label={t("timesheetImport.mapping.sheet")}
            values={file.sheets}
            value={file.sheet}
            labelOf={String}
            onChange={readSheet}
          />
        )}
      </FormGrid>
      {uploaded.people && asksPeople(mapping) && hasOpenNames(given, uploaded.people) && (
        <div
          ref={hadPeople ? undefined : focusOn}
          tabIndex={-1}
          className="flex scroll-mt-5 flex-col gap-3 outline-none"
        >
          {!hadPeople && <Banner tone="info">{t("timesheetImport.people.again")}</Banner>}
          <PeopleTable inFile={uploaded.people} {...editing} />
        </div>
      )}
      <ColumnsTable uploaded={uploaded} {...editing} error={form.field("mapping").error} />
      {uploaded.codes.length > 0 && (
        <PayCodesTable uploaded={uploaded} {...editing} error={form.field("mapping").error} />
      )}
    </StageForm>
  );
}
