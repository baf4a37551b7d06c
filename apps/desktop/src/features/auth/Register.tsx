/*
 * Leads through registration in three steps that share one form, so values survive moving back and
 * forth. The current step picks both the fields to show and the checks to run; a valid submit
 * moves on, and the last one sends everything. From there the auth state in the store decides: a
 * pending confirmation shows the mail card, a finished registration leads to the sign-in page, and
 * an error is shown on the last step.
 */
import { Button } from "@quorvex/ui/Button";
import { Form, FormActions, FormError } from "@quorvex/ui/Form";
import { Stepper } from "@quorvex/ui/Stepper";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useEffect, useState } from "react";
import { Link, Navigate, useNavigate } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { BackButton } from "../../shared/components/BackButton.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { clearError, clearRegistrationSuccess, register } from "../../shared/session/authSlice.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { AuthHeading, AuthLayout } from "./AuthLayout.tsx";
import { CheckEmailCard } from "./CheckEmailCard.tsx";
import { AgentStep, EmployerStep, PersonStep, TypeStep } from "./RegisterSteps.tsx";
import { EMPTY_REGISTRATION, registrationBody, type Step, stepProblems } from "./registration.ts";
import { texts } from "./texts.ts";

export default function Register() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const { error, pendingVerification, registrationSuccess } = useAppSelector((state) => state.auth);
  const [step, setStep] = useState<Step>(1);
  // Step 3 is only reached through a valid step 2, so each step checks its own fields.
  const form = useForm(EMPTY_REGISTRATION, (values) => stepProblems(values, step, t));

  // The error and the success flag live in the store and outlast this page. A success left behind
  // would send the next visit straight to the sign-in page.
  useEffect(
    () => () => {
      dispatch(clearError());
      dispatch(clearRegistrationSuccess());
    },
    [dispatch],
  );

  // Resets the form to its own values, so a fresh step starts with everything typed so far. The
  // cast holds because callers stay within 1 to 3: back only from above 1, next only below 3, and
  // the stepper's index 0 to 2 plus one.
  function goTo(next: number): void {
    dispatch(clearError());
    form.reset(form.values);
    setStep(next as Step);
  }

  async function send(): Promise<void> {
    // Dispatching this thunk resolves even when the registration is refused, so the refusal is
    // read from the outcome rather than caught.
    const outcome = await dispatch(register(registrationBody(form.values)));
    const code = register.rejected.match(outcome) ? outcome.payload?.code : undefined;
    // Only refusals about the password have a text here. With any other code, or none, nothing is
    // found and the person stays on step 3, where the store's error is shown.
    const ofPassword = t.find(`settings.changePassword.errors.${code}`);
    if (!ofPassword) return;
    // The password field is on step 2. The error is set after goTo, because goTo resets the form.
    goTo(2);
    form.setErrors({ password: ofPassword });
  }

  if (registrationSuccess) return <Navigate to="/login" replace />;
  // Compared with null, since an empty value still means that a confirmation is pending; the
  // address typed into the form is then shown.
  if (pendingVerification !== null) {
    const email = pendingVerification || form.values.companyEmail;
    return (
      <AuthLayout>
        <CheckEmailCard email={email} onBack={() => navigate("/login")} />
      </AuthLayout>
    );
  }

  const steps = (["type", "person", "details"] as const).map((name) => t(`register.steps.${name}`));
  // Any type other than "agent" gets the employer's fields.
  const DetailsStep = form.values.userType === "agent" ? AgentStep : EmployerStep;
  const Fields = { 1: TypeStep, 2: PersonStep, 3: DetailsStep }[step];
  // Steps count from 1, while the labels and the stepper count from 0: choosing index 1 goes to
  // step 2. An unconfirmed error means the account may exist although no answer said so, hence its
  // own text.
  return (
    <AuthLayout wide>
      <AuthHeading title={t("register.title")} step={steps[step - 1]}>
        {t("register.haveAccount")}{" "}
        <Link to="/login" className="link">
          {t("register.signIn")}
        </Link>
      </AuthHeading>
      <Stepper
        label={t("register.steps.label")}
        steps={steps}
        current={step - 1}
        onSelect={(index) => goTo(index + 1)}
      />
      <Form step={step} onSubmit={form.submit(() => (step === 3 ? send() : goTo(step + 1)))}>
        {step === 3 && (
          <FormError>
            {error?.unconfirmed ? t("register.maybeCreated") : serverErrorText(error, t)}
          </FormError>
        )}
        <Fields form={form} />
        <FormActions>
          {step > 1 && <BackButton className="mr-auto" onClick={() => goTo(step - 1)} />}
          <Button type="submit" variant="primary" className="min-w-24">
            {t(step === 3 ? "register.submit" : "common.next")}
          </Button>
        </FormActions>
      </Form>
    </AuthLayout>
  );
}
