/*
 * Holds the fields of each registration step, all bound to the one form that the registration page
 * owns. The type step sets the kind of account and empties the rest; the person step adds live
 * hints while typing; the agent and employer steps end in the same contact fields. A shared hook
 * joins each field's label to its binding, so an input only adds what is special to it. Moving
 * between steps and sending are left to the page.
 */
import { PASSWORD_MAX_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { FormGrid, FormSection } from "@quorvex/ui/Form";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { PasswordInput, TextInput } from "@quorvex/ui/TextInput";
import type { useForm } from "@quorvex/ui/useForm.ts";
import { Briefcase, Building2 } from "lucide-react";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import {
  EMPTY_REGISTRATION,
  type FieldName,
  labelOf,
  liveProblems,
  type Registration,
} from "./registration.ts";
import { texts } from "./texts.ts";

/**
 * Steps get the whole form rather than single values. They come and go as the person moves, while
 * the values stay with the page.
 */
interface StepProps {
  form: ReturnType<typeof useForm<Registration>>;
}

/**
 * The value doubles as the label, so these titles read the same in each language.
 */
const TITLES = (["Mr", "Mrs", "Miss"] as const).map((value) => ({ value, label: value }));

/**
 * Calls useT, so it must be used as a hook at the top of a component. The function it returns
 * takes a field name, checked against FieldName, and gives props to spread on an input. Props
 * written after the spread win over these, which is how the person step replaces an error.
 */
function useLabelledField({ form }: StepProps) {
  const t = useT(texts);
  return <Name extends FieldName>(name: Name) => ({ label: labelOf(name, t), ...form.field(name) });
}

export function TypeStep({ form }: StepProps) {
  const t = useT(texts);
  // Builds the texts from the value: "agent" looks up register.types.agent and
  // register.types.agentText, so a new type needs both.
  const card = (value: "agent" | "employer") => ({
    value,
    label: t(`register.types.${value}`),
    description: t(`register.types.${value}Text`),
    icon: value === "agent" ? Briefcase : Building2,
  });
  // The onChange has to follow the spread, as it replaces the one from form.field. It puts the
  // entire form back to empty apart from the new type, so details of the person are cleared as
  // well.
  return (
    <RadioGroup
      label={t("register.types.label")}
      layout="cards"
      options={[card("agent"), card("employer")]}
      {...form.field("userType")}
      // What was typed for one type of account is never sent for the other.
      onChange={(userType) => form.reset({ ...EMPTY_REGISTRATION, userType })}
    />
  );
}

export function PersonStep({ form }: StepProps) {
  const t = useT(texts);
  const field = useLabelledField({ form });
  // Lives as long as this step is mounted, so coming back to the step starts at false. Until the
  // address is edited, its live problem stays hidden.
  const [emailWasEdited, setEmailWasEdited] = useState(false);
  // Worked out from the current values on each render, apart from the checks that a submit runs.
  const live = liveProblems(form.values, t);
  // Shared by both password fields, so that their length limit and autofill hint can't drift
  // apart.
  const password = { autoComplete: "new-password", maxLength: PASSWORD_MAX_LENGTH, required: true };

  // The form's own error comes first, and the live one fills in when there is none. The repeated
  // password shows its live problem without waiting for an edit, unlike the address.
  return (
    <>
      <div className="grid grid-cols-[8rem_1fr_1fr] items-start gap-4">
        <CustomSelect
          {...field("title")}
          options={TITLES}
          placeholder={t("register.select")}
          compact
          required
        />
        <TextInput {...field("firstName")} autoComplete="given-name" required />
        <TextInput {...field("lastName")} autoComplete="family-name" required />
      </div>
      <TextInput
        {...field("companyEmail")}
        type="email"
        autoComplete="email"
        hint={t("register.form.emailHint")}
        required
        onInput={() => setEmailWasEdited(true)}
        error={field("companyEmail").error ?? (emailWasEdited && live.companyEmail)}
      />
      <FormGrid>
        <PasswordInput
          {...field("password")}
          {...password}
          hint={t("settings.changePassword.rule")}
        />
        <PasswordInput
          {...field("confirmPassword")}
          {...password}
          error={field("confirmPassword").error ?? live.confirmPassword}
        />
      </FormGrid>
    </>
  );
}

/**
 * These details replace the employer's when the type is "agent". The gateway password is marked as
 * a new one, which tells the browser that it isn't the saved password of this site.
 */
export function AgentStep({ form }: StepProps) {
  const t = useT(texts);
  const field = useLabelledField({ form });
  return (
    <>
      <FormGrid>
        <TextInput {...field("agentName")} autoComplete="organization" required />
        <TextInput
          {...field("payeAgentIdCode")}
          help={t("register.form.help.payeAgentIdCode")}
          required
        />
      </FormGrid>
      <TextInput
        {...field("agentGatewayIdentifier")}
        help={t("register.form.help.gateway")}
        required
      />
      <PasswordInput {...field("agentGatewayPassword")} autoComplete="new-password" required />
      <ContactFields form={form} />
    </>
  );
}

/**
 * Only the company name is marked as required; the registration number and the references may stay
 * empty. The PAYE reference has two boxes, for example 123 and AB456, but a full one may be typed
 * into the first: the browser test enters "123/a 246" there and finds 123 and A246 stored.
 */
export function EmployerStep({ form }: StepProps) {
  const t = useT(texts);
  const field = useLabelledField({ form });
  return (
    <>
      <FormGrid>
        <TextInput {...field("companyName")} autoComplete="organization" required />
        <TextInput {...field("companyRegistrationNumber")} />
      </FormGrid>
      <FormSection
        title={t("register.form.references")}
        description={t("register.form.referencesText")}
      >
        <FormGrid>
          <TextInput {...field("payeReference1")} placeholder="123" />
          <TextInput
            {...field("payeReference2")}
            placeholder="AB456"
            help={t("register.form.help.payeReference")}
          />
          <TextInput
            {...field("accountOfficeReference")}
            placeholder="123PA00012345"
            help={t("register.form.help.accountOfficeReference")}
          />
          <TextInput {...field("utrNumber")} help={t("register.form.help.utrNumber")} />
        </FormGrid>
      </FormSection>
      <ContactFields form={form} />
    </>
  );
}

/**
 * None of these is marked as required, so they sit in a disclosure that keeps the step short. Both
 * kinds of account use the same company fields here.
 */
function ContactFields({ form }: StepProps) {
  const t = useT(texts);
  const field = useLabelledField({ form });
  return (
    <Disclosure title={t("register.form.contact")}>
      <FormGrid>
        <TextInput {...field("companyFullAddress")} autoComplete="street-address" />
        <TextInput {...field("companyCity")} autoComplete="address-level2" />
        <TextInput {...field("companyPostcode")} autoComplete="postal-code" />
        <TextInput {...field("companyTelephone")} type="tel" autoComplete="tel" />
      </FormGrid>
    </Disclosure>
  );
}
