import { IMPORT_FREQS, isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DialogCancel } from "@quorvex/ui/Dialog";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { FileDrop } from "@quorvex/ui/FileDrop";
import { FormGrid } from "@quorvex/ui/Form";
import { Progress } from "@quorvex/ui/Progress";
import { Download } from "lucide-react";
import { Fragment, useState } from "react";
import { timesheetImportsAPI } from "../../shared/api/services/hours.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { saveBlob } from "../../shared/saveBlob.ts";
import { HolidayHistoryImport } from "./HolidayHistoryImport.tsx";
import type { StageProps, UploadedFile } from "./stageTypes.ts";
import { errorText } from "./importTexts.ts";
import { StageForm } from "./StageForm.tsx";
import { hasAnswers, uploadFile } from "./stages.ts";
import { texts } from "./texts.ts";

const SAMPLES = [
  ["quorvex-summary", "sampleSummary"],
  ["quorvex-shift", "sampleShift"],
] as const;
const HOWTO = ["quorvex", "deputy", "rotacloud", "planday", "brightpay", "sage"] as const;

export function FileStage({ before, ...props }: StageProps & { before?: UploadedFile }) {
  const t = useT(texts);
  const { companyId, paymentDate: payDate, setStage } = props;
  const [freq, setFreq] = useState(before?.input.freq ?? props.initialFreq);
  const [isFreqChosen, setFreqChosen] = useState(before?.isFreqChosen ?? false);
  const [arrears, setArrears] = useState(before?.import.period?.arrears ?? 0);
  const upload = useAction(
    async (file: File) => {
      const isFreqGuessed = isFreqChosen ? undefined : "1";
      const sent = { file, payDate, freq, isFreqGuessed, arrears } as const;
      setStage(await uploadFile(companyId, sent, before));
    },
    { onError: "inline" },
  );
  const download = useAction(async (key: string) =>
    saveBlob(await timesheetImportsAPI.sample(key), `${key}-sample.csv`),
  );
  return (
    <StageForm
      isChanged={(before && hasAnswers(before)) || "never"}
      error={errorText(t, upload.error)}
      footer={
        <>
          <DialogCancel />
          {before && (
            <Button variant="primary" onClick={() => upload.run(before.file)}>
              {t("timesheetImport.file.again", { file: before.file.name })}
            </Button>
          )}
        </>
      }
    >
      <FormGrid>
        <CustomSelect
          label={t("timesheetImport.file.freq")}
          value={freq}
          options={IMPORT_FREQS.map((value) => ({ value, label: t(`frequency.${value}`) }))}
          onChange={(value) => {
            if (isOneOf(IMPORT_FREQS, value)) setFreq(value);
            setFreqChosen(true);
          }}
        />
        <CustomSelect
          label={t("timesheetImport.file.period")}
          value={String(arrears)}
          options={[
            { value: "0", label: t("timesheetImport.file.thisPeriod") },
            { value: "1", label: t("timesheetImport.file.previousPeriod") },
          ]}
          onChange={(value) => setArrears(value === "1" ? 1 : 0)}
        />
      </FormGrid>
      {upload.pending ? (
        <Progress label={t("timesheetImport.file.reading")} value={null} />
      ) : (
        <FileDrop
          label={t("timesheetImport.file.label")}
          accept=".csv,.txt,.xlsx,.json"
          onFiles={([file]) => file && upload.run(file)}
        >
          {t("timesheetImport.file.types")}
        </FileDrop>
      )}
      <div className="flex flex-wrap gap-2">
        {SAMPLES.map(([key, label]) => (
          <Button key={key} size="sm" icon={Download} onClick={() => download.attempt(key)}>
            {t(`timesheetImport.file.${label}`)}
          </Button>
        ))}
      </div>
      <Disclosure title={t("timesheetImport.howTo.title")}>
        <dl className="grid gap-x-6 gap-y-2 text-sm @xl:grid-cols-[auto_1fr]">
          {HOWTO.map((source) => (
            <Fragment key={source}>
              <dt className="font-semibold">{t(`timesheetImport.howTo.${source}.name`)}</dt>
              <dd className="text-muted">{t(`timesheetImport.howTo.${source}.text`)}</dd>
            </Fragment>
          ))}
        </dl>
      </Disclosure>
      <HolidayHistoryImport companyId={companyId} />
    </StageForm>
  );
}
