import type { AnswerKind, InviteAnswers, LinkKind } from "@quorvex/contracts/phoneAccess";
import { DateField } from "../../components/DateField";
import { Field } from "../../components/Field";
import { SectionLabel } from "../../components/SectionLabel";
import { Segment } from "../../components/Segment";
import { useT } from "../../i18n/language";

const METHODS = [
  { key: "companyNo", tab: "auth.methodCompanyNo", label: "auth.companyNo", help: undefined },
  { key: "utr", tab: "auth.methodUtr", label: "auth.utr", help: "auth.utrHelp" },
  { key: "code", tab: "auth.methodCode", label: "auth.agentCode", help: "auth.agentCodeHelp" },
] as const;

const AS_TYPED = { autoCapitalize: "characters", autoCorrect: false } as const;

/** The empty form: an employee gives every answer that is needed, an employer one of them. */
export function emptyAnswers(kind: LinkKind, needs: AnswerKind[]): InviteAnswers {
  return Object.fromEntries(
    (kind === "employee" ? needs : needs.slice(0, 1)).map((key) => [key, ""]),
  );
}

interface AnswerFieldsProps {
  needs: AnswerKind[];
  /** Exactly what will be sent. */
  answers: InviteAnswers;
  onChange: (answers: InviteAnswers) => void;
  editable?: boolean;
}

export function EmployeeAnswers({ needs, answers, onChange, editable }: AnswerFieldsProps) {
  const t = useT();
  return (
    <>
      <SectionLabel>{t("auth.confirmItsYou")}</SectionLabel>
      <DateField
        kind="dob"
        label={t("auth.dateOfBirth")}
        value={answers.dob || null}
        onChange={(dob) => onChange({ ...answers, dob: dob ?? "" })}
      />
      {needs.includes("nino") && (
        <Field
          {...AS_TYPED}
          label={t("auth.nino")}
          help={t("auth.ninoHelp")}
          editable={editable}
          value={answers.nino}
          onChangeText={(nino) => onChange({ ...answers, nino })}
        />
      )}
    </>
  );
}

export function EmployerAnswers({ needs, answers, onChange, editable }: AnswerFieldsProps) {
  const t = useT();
  const offered = METHODS.filter(({ key }) => needs.includes(key));
  const chosen = offered.find(({ key }) => key in answers);
  if (!chosen) return null;
  return (
    <>
      <SectionLabel>{t("auth.confirmCompany")}</SectionLabel>
      {offered.length > 1 && (
        <Segment
          options={offered.map(({ key, tab }) => ({ key, label: t(tab) }))}
          value={chosen.key}
          onChange={(key) => onChange({ [key]: answers[key] ?? "" })}
        />
      )}
      <Field
        {...AS_TYPED}
        label={t(chosen.label)}
        help={chosen.help && t(chosen.help)}
        editable={editable}
        value={answers[chosen.key]}
        onChangeText={(text) => onChange({ [chosen.key]: text })}
      />
    </>
  );
}
