/*
 * Lets the user choose what will open a shared link or attachment. The loaded options decide which
 * form appears: one for a document that goes to an employee, one for a company. Both forms read
 * the current choice from the `protection` object and write changes back through its setChoice, so
 * the dialog that owns the object sees the same choice when it sends.
 */
import {
  COMPANY_FACTORS,
  type CompanyFactor,
  type EmployeeMethod,
} from "@quorvex/contracts/publicLink";
import { CODE_MAX, CODE_MIN } from "@quorvex/rules/links/answers";
import { Banner } from "@quorvex/ui/Banner";
import { DataView } from "@quorvex/ui/DataView";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { TextInput } from "@quorvex/ui/TextInput";
import { ShieldCheck } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { linkFailureText } from "./linkErrors.ts";
import { texts } from "./texts.ts";
import type { Protection } from "./useProtection.ts";

/**
 * This order is the order on screen. A method that is absent from the loaded options stays visible
 * but disabled.
 */
const METHODS = ["ni", "dob"] as const;

export function LinkProtectionFields({ protection }: { protection: Protection }) {
  const t = useT(texts);
  const { data, error, reload } = protection.options;
  return (
    <DataView
      data={data}
      error={error && linkFailureText(error, t)}
      onRetry={reload}
      skeleton={<Skeleton className="h-12" />}
    >
      {(options) =>
        options.mode === "employee" ? (
          <EmployeeFields methods={options.methods} protection={protection} />
        ) : (
          <CompanyFields factors={options.options} protection={protection} />
        )
      }
    </DataView>
  );
}

function EmployeeFields({
  methods,
  protection,
}: {
  methods: EmployeeMethod[];
  protection: Protection;
}) {
  const t = useT(texts);
  // This test comes first because the texts below assume at least one method; an empty list would
  // otherwise read as "either".
  if (methods.length === 0)
    return <Banner tone="danger">{t("linkProtection.errors.NO_EMPLOYEE_FACTOR")}</Banner>;
  if (protection.delivery === "link") {
    // `only` is set when there is exactly one method: ["ni"] picks the text employeeOpens.ni,
    // while ["ni", "dob"] leaves it undefined and picks employeeOpens.either. A link needs no
    // choice here, so a banner is enough.
    const [only] = methods.length === 1 ? methods : [];
    return (
      <Banner icon={ShieldCheck}>{t(`linkProtection.employeeOpens.${only ?? "either"}`)}</Banner>
    );
  }
  // Any other delivery needs one method as the password, so the user picks it here.
  return (
    <RadioGroup
      label={t("linkProtection.password")}
      layout="row"
      value={protection.choice.method}
      onChange={(method) => protection.setChoice({ method })}
      options={METHODS.map((value) => ({
        value,
        label: t(`linkProtection.factors.${value}`),
        disabled: !methods.includes(value),
      }))}
    />
  );
}

function CompanyFields({
  factors,
  protection,
}: {
  factors: CompanyFactor[];
  protection: Protection;
}) {
  // Picking a factor passes on its type alone, without a code. The code field then starts from ""
  // and each keystroke sends the type and the code together.
  const t = useT(texts);
  const chosen = protection.choice.protection;
  // The rule has two uses: it opens the hint while there is no problem to show, and it stands
  // alone as the error once showsProblem is true. The hint is dropped then, so the rule does not
  // appear twice.
  const codeRule = t("linkProtection.codeRule", { min: CODE_MIN, max: CODE_MAX });
  const codeHint = t(
    protection.delivery === "link"
      ? "linkProtection.codeHint"
      : "linkProtection.codeHintAttachment",
  );
  return (
    <>
      <RadioGroup
        label={t(
          protection.delivery === "link" ? "linkProtection.opensWith" : "linkProtection.password",
        )}
        layout="row"
        value={chosen?.type}
        onChange={(type) => protection.setChoice({ protection: { type } })}
        options={COMPANY_FACTORS.map((value) => ({
          value,
          label: t(`linkProtection.factors.${value}`),
          disabled: !factors.includes(value),
          description: factors.includes(value) ? undefined : t("linkProtection.notOnRecord"),
        }))}
      />
      {chosen?.type === "code" && (
        <TextInput
          label={t("linkProtection.yourCode")}
          required
          autoComplete="off"
          value={chosen.code ?? ""}
          onChange={(code) => protection.setChoice({ protection: { type: "code", code } })}
          hint={protection.showsProblem ? undefined : `${codeRule} ${codeHint}`}
          error={protection.showsProblem && codeRule}
        />
      )}
    </>
  );
}
