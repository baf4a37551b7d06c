/*
 * Shows the label and value pairs of a request, each laid out by the length of its value. Labels
 * double as React keys, so one list mustn't hold the same label twice.
 */
import { AppText } from "../../components/AppText";
import { Column, Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import type { Answer } from "./answers";

/** A longer value gets a line of its own under its label. */
const MAX_INLINE_LENGTH = 32;

export function AnswerRows({ answers }: { answers: readonly Answer[] }) {
  const t = useT();
  return answers.map(([label, value]) => {
    // A value of 32 characters still shares the row with its label; one of 33 moves below it.
    const isInline = value.length <= MAX_INLINE_LENGTH;
    const Layout = isInline ? Row : Column;
    return (
      <Layout key={label} gap={isInline ? 12 : 2} style={{ justifyContent: "space-between" }}>
        <AppText variant="sub" color="text2" style={{ flexShrink: 1 }}>
          {t(label)}
        </AppText>
        <AppText
          selectable
          variant="sub"
          weight={700}
          style={isInline && { flexShrink: 1, textAlign: "right" }}
        >
          {value}
        </AppText>
      </Layout>
    );
  });
}
