import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { Footnote } from "../../components/Footnote";
import { FormScreen } from "../../components/FormScreen";
import { Column, Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useBackAction } from "../../hooks/useBackAction";
import { useDraft } from "../../hooks/useDraft";
import { useKept } from "../../hooks/useKept";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { useTheme } from "../../theme/ThemeProvider";
import { AnswerRows } from "../requests/AnswerRows";
import { type Answer, starterAnswers } from "../requests/answers";
import { filesNotice, useAttachments } from "../requests/Attachments";
import { useDiscardGuard } from "../requests/useDiscardGuard";
import { useSendRequest } from "../requests/useSendRequest";
import {
  EMPTY_STARTER,
  hasUnreadableHours,
  starterPayload,
  STEP_FIELDS,
  stepOfErrors,
} from "./staffDrafts";
import { StaffFormGate } from "./StaffFormGate";
import { AddressStep, JobStep, PersonStep, TaxStep } from "./StarterSteps";

const STEPS = [
  { title: "staff.stepPerson", Fields: PersonStep },
  { title: "staff.stepAddress", Fields: AddressStep },
  { title: "staff.stepJob", Fields: JobStep },
  { title: "staff.stepTax", Fields: TaxStep },
] as const;

function Progress({ step }: { step: number }) {
  const t = useT();
  const { colors, size, radius } = useTheme();
  const text = step > STEPS.length ? t("staff.checkAndSend") : t("staff.stepOf", { n: step });
  return (
    <Column gap={8}>
      <Row
        testID="w09.progress"
        role="progressbar"
        aria-label={text}
        aria-valuemin={0}
        aria-valuemax={STEPS.length}
        aria-valuenow={Math.min(step, STEPS.length)}
        gap={4}
      >
        {STEPS.map(({ title }, index) => (
          <View
            key={title}
            style={{
              flex: 1,
              height: size.progressH,
              borderRadius: radius.pill,
              backgroundColor: index < step ? colors.accent : colors.surface2,
            }}
          />
        ))}
      </Row>
      <AppText variant="label" color="text2">
        {text}
      </AppText>
    </Column>
  );
}

function Summary({ answers, onChange }: { answers: Answer[][]; onChange: (step: number) => void }) {
  const t = useT();
  const { colors, radius, space } = useTheme();
  const card = {
    paddingHorizontal: space.cardPad,
    paddingTop: space.scale[4],
    paddingBottom: space.cardPad,
    borderRadius: radius.row,
    backgroundColor: colors.bg,
  };
  return STEPS.map(({ title }, index) => (
    <Column key={title} gap={8} style={card}>
      <Row style={{ justifyContent: "space-between" }}>
        <AppText role="heading" aria-level={3} variant="bodyBold">
          {t(title)}
        </AppText>
        <TextLink
          testID={`w09.change.${index + 1}`}
          label={t("staff.change")}
          accessibilityLabel={`${t("staff.change")}: ${t(title)}`}
          onPress={() => onChange(index + 1)}
        />
      </Row>
      <AnswerRows answers={answers[index] ?? []} />
    </Column>
  ));
}

function StarterForm({ linkId }: { linkId: string }) {
  const t = useT();
  const key = `form:${linkId}:starter`;
  /** From 1. The number after the last step is the summary. */
  const [step, changeStep] = useKept(`${key}:step`, 1);
  const setStep = (next: number): void => changeStep(() => next);
  const draft = useDraft(key, EMPTY_STARTER);
  const p45 = useAttachments(linkId, `${key}:p45`, 1);
  const sender = useSendRequest(key, STEP_FIELDS.flat(), (codes) =>
    setStep(stepOfErrors(Object.keys(codes))),
  );
  const guard = useDiscardGuard(key, draft.isDirty, goBack);
  const back = (): void => (step > 1 ? setStep(step - 1) : guard.leave());
  useBackAction(step > 1 || draft.isDirty, back);

  const { values } = draft;
  const payload = starterPayload(values, p45.ids[0]);
  const notice = values.hasP45 ? filesNotice(p45, t) : undefined;
  const current = STEPS[step - 1];
  const isLastStep = step === STEPS.length;

  function send(): void {
    if (hasUnreadableHours(values)) return sender.refuse({ "pay.hoursPerWeek": "invalid" });
    const subject = `${payload.firstName} ${payload.lastName}`.trim();
    sender.send({
      linkId,
      kind: "starter",
      subject,
      payload,
      attachmentIds: values.hasP45 ? p45.ids : [],
    });
  }

  const actions = (
    <>
      <ErrorLine text={sender.formError} />
      {notice && <Footnote>{notice}</Footnote>}
      {current ? (
        <Button
          testID={isLastStep ? "w09.check" : "w09.next"}
          label={t(isLastStep ? "staff.checkAnswers" : "staff.next")}
          onPress={() => setStep(step + 1)}
        />
      ) : (
        <Button
          testID="w09.send"
          label={t("staff.sendToTeam")}
          busy={sender.isBusy}
          disabled={notice !== undefined}
          onPress={send}
        />
      )}
    </>
  );
  // The key makes each step begin at the top of the page.
  return (
    <FormScreen key={step} title={t("staff.starterTitle")} onBack={back} actions={actions}>
      <Progress step={step} />
      <AppText role="heading" aria-level={2} variant="greeting">
        {t(current?.title ?? "staff.stepSummary")}
      </AppText>
      {current ? (
        <current.Fields draft={draft} sender={sender} p45={p45} />
      ) : (
        <Summary answers={starterAnswers(payload, t)} onChange={setStep} />
      )}
      {guard.sheet}
      {sender.sheet}
    </FormScreen>
  );
}

export function StarterScreen() {
  const t = useT();
  return (
    <StaffFormGate title={t("staff.starterTitle")}>
      {(linkId) => <StarterForm key={linkId} linkId={linkId} />}
    </StaffFormGate>
  );
}
