/*
 * Frames the steps of the authenticator set-up alike: progress dots and intro texts, then the
 * step's own content and buttons. The step number picks the texts, fills the dots and decides by
 * default whether there is a back button. leaveSetup is the common exit, also used by the parent
 * screen.
 */
import type { ReactNode } from "react";
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { FormScreen } from "../../components/FormScreen";
import { Column, Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { forgetKept } from "../../session/keptWork";
import { useTheme } from "../../theme/ThemeProvider";

/**
 * The keys also define the type of step. The dots below count to 4 on their own, so another step
 * has to be added in both places.
 */
const INTROS = {
  1: ["auth.explainTitle", "auth.explainLine"],
  2: ["auth.addTitle", "auth.addLine"],
  3: ["auth.enterCodeTitle", "auth.enterCodeLine"],
  4: ["auth.saveCodesTitle", "auth.saveCodesLine"],
} as const;

/** What the set-up has reached is kept under it. */
export const SETUP_KEY = "totp";

/**
 * Without the first call, a later visit would resume with the old key or codes.
 */
export function leaveSetup(): void {
  forgetKept(SETUP_KEY);
  goBack();
}

/** The frame of the authenticator's four set-up steps. */
export function SetupStep({
  step,
  mayLeave = step < 4,
  actions,
  children,
}: {
  step: keyof typeof INTROS;
  /**
   * True by default for steps 1 to 3. The last step shows codes still to be saved, so it has no
   * back button unless the caller allows one.
   */
  mayLeave?: boolean;
  actions: ReactNode;
  children: ReactNode;
}) {
  const { colors, space, radius } = useTheme();
  const t = useT();
  const [title, line] = INTROS[step];
  // At step 2, dots 1 and 2 are in the accent, 3 and 4 in the line colour.
  const dot = { width: space.scale[8], height: space.scale[8], borderRadius: radius.pill };
  return (
    <FormScreen
      title={t("auth.authenticator")}
      onBack={mayLeave ? leaveSetup : undefined}
      actions={actions}
    >
      <Column center gap={8} style={{ paddingBottom: space.scale[8] }}>
        <AppText variant="label" color="text2">
          {t("auth.stepOf", { n: step })}
        </AppText>
        <Row gap={6}>
          {[1, 2, 3, 4].map((number) => (
            <View
              key={number}
              style={[dot, { backgroundColor: number <= step ? colors.accent : colors.line }]}
            />
          ))}
        </Row>
        <AppText role="heading" aria-level={2} variant="greeting" center>
          {t(title)}
        </AppText>
        <AppText color="text2" center>
          {t(line)}
        </AppText>
      </Column>
      {children}
    </FormScreen>
  );
}
