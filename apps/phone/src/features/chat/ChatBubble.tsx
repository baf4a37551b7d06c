/*
 * Draws one chat message and, beneath its text, a line with either the time and marks or the
 * failure and a retry link. `mine` picks the side; the branded fill also needs the message not to
 * be deleted. All props are handed on to the lower line, so both parts go by the same flags and
 * stay readable on the same fill.
 */
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { BubbleFill } from "../../components/BubbleFill";
import { Row } from "../../components/Stack";
import { Touchable } from "../../components/Touchable";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";
import type { Outgoing } from "./thread";

interface ChatBubbleProps {
  mine: boolean;
  text: string;
  time: string;
  read?: boolean;
  edited?: boolean;
  deleted?: boolean;
  /**
   * The value is also the end of a translation key: `notSent` shows the text `chat.notSent`, so a
   * new value needs a text of that name.
   */
  failed?: Outgoing["failed"];
  /** Absent where nothing can be sent any more. */
  onRetry?: () => void;
  onLongPress?: () => void;
  testID?: string;
}

const LONG_PRESS_MS = 300;

function MetaLine({ mine, time, read, edited, deleted, failed, onRetry }: ChatBubbleProps) {
  const t = useT();
  const { space } = useTheme();
  const color = mine && !deleted ? "onAccent" : "text2OnSurface2";
  // Deletion wins over failure, so a deleted message shows its time even with `failed` set. The
  // tick marks need both `mine` and `read`.
  if (!failed || deleted)
    return (
      <AppText variant="status" color={color} style={{ alignSelf: "flex-end" }}>
        {time + (edited ? ` · ${t("chat.edited")}` : "") + (mine && read ? " ✓✓" : "")}
      </AppText>
    );
  const failureColor = mine ? "onAccent" : "rose";
  return (
    <Row gap={4} style={{ alignSelf: "flex-end" }}>
      <AppText role="alert" variant="status" color={failureColor}>
        {t(`chat.${failed}`) + (onRetry ? " ·" : "")}
      </AppText>
      {onRetry && (
        <Touchable hitSlop={space.scale[16]} onPress={() => onRetry()}>
          <AppText
            variant="status"
            weight={700}
            color={failureColor}
            style={{ textDecorationLine: "underline" }}
          >
            {t("common.retry")}
          </AppText>
        </Touchable>
      )}
    </Row>
  );
}

export function ChatBubble(props: ChatBubbleProps) {
  const { mine, text, deleted, onLongPress, testID } = props;
  const t = useT();
  const place = { maxWidth: "82%", alignSelf: mine ? "flex-end" : "flex-start" } as const;
  // The text can be selected only without a long-press action, because selection starts with the
  // same gesture.
  const bubble = (
    <BubbleFill isBranded={mine && !deleted}>
      {deleted ? (
        <AppText color="text2OnSurface2" style={{ fontStyle: "italic" }}>
          {t("chat.deleted")}
        </AppText>
      ) : (
        <AppText selectable={!onLongPress} color={mine ? "onAccent" : "text1"}>
          {text}
        </AppText>
      )}
      <MetaLine {...props} />
    </BubbleFill>
  );
  if (!onLongPress || deleted)
    return (
      <View testID={testID} style={place}>
        {bubble}
      </View>
    );
  return (
    <Touchable
      testID={testID}
      style={place}
      delayLongPress={LONG_PRESS_MS}
      onLongPress={() => onLongPress()}
    >
      {bubble}
    </Touchable>
  );
}
