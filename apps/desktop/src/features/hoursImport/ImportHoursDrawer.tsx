import type { Json } from "@quorvex/contracts/api/route";
import type { MobileHours } from "@quorvex/contracts/api/timesheetImports";
import { Drawer } from "@quorvex/ui/Dialog";
import { Stepper } from "@quorvex/ui/Stepper";
import { type ReactNode, useState } from "react";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AppliedStage } from "./AppliedStage.tsx";
import { FileStage } from "./FileStage.tsx";
import { MappingStage } from "./MappingStage.tsx";
import { PreviewStage } from "./PreviewStage.tsx";
import type { AppliedImport, ImportProps, RunProps, Stage } from "./stageTypes.ts";
import { texts } from "./texts.ts";

interface PhoneHoursProps extends RunProps {
  phoneImport: Json<MobileHours>;
  /** The user deleted the hours. */
  onDiscarded: () => void;
  /** Shown above the preview. */
  notice?: ReactNode;
}

/** Hours that the employer entered on the phone: the same preview as for a file. */
export function PhoneHoursDrawer({ phoneImport, notice, ...props }: PhoneHoursProps) {
  const t = useT(texts);
  const [applied, setApplied] = useState<AppliedImport | null>(null);
  const { importId, period, summary } = phoneImport;
  const name = t("timesheetImport.phone.name");
  return (
    <Drawer
      size="xl"
      flush
      title={name}
      description={t("timesheetImport.forPayday", { date: formatDate(props.paymentDate) })}
      onClose={props.onClose}
    >
      {applied ? (
        <AppliedStage applied={applied} />
      ) : (
        <PreviewStage
          {...props}
          previewed={{ importId, name, period, summary, uploaded: null }}
          notice={notice}
          // The pay run shows the outcome itself, unless somebody was left out.
          onApplied={(result) => (result.skipped.length > 0 ? setApplied(result) : props.onClose())}
        />
      )}
    </Drawer>
  );
}

/** Hours from a timesheet file. The server reads, matches and checks them. */
export function ImportHoursDrawer(props: ImportProps) {
  const t = useT(texts);
  const [stage, setStage] = useState<Stage>({ name: "file" });
  const names = ["file", "mapping", "preview", "applied"] as const;
  const shared = { ...props, setStage };
  return (
    <Drawer
      size="xl"
      flush
      title={t("timesheetImport.title")}
      description={t("timesheetImport.forPayday", { date: formatDate(props.paymentDate) })}
      onClose={props.onClose}
      toolbar={
        <Stepper
          label={t("timesheetImport.title")}
          steps={names.map((name) => t(`timesheetImport.stages.${name}`))}
          current={names.indexOf(stage.name)}
        />
      }
    >
      {stage.name === "file" && <FileStage {...shared} before={stage.before} />}
      {stage.name === "mapping" && (
        <MappingStage key={stage.uploaded.import._id} {...shared} uploaded={stage.uploaded} />
      )}
      {stage.name === "preview" && (
        <PreviewStage
          {...shared}
          previewed={stage.previewed}
          onApplied={(applied) =>
            setStage({ name: "applied", applied, previewed: stage.previewed })
          }
        />
      )}
      {stage.name === "applied" && (
        <AppliedStage
          applied={stage.applied}
          file={{ companyId: props.companyId, previewed: stage.previewed }}
        />
      )}
    </Drawer>
  );
}
