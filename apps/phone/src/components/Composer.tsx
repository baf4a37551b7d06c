/*
 * Provides the growing text box of a thread and the bar around it, with optional content above, a
 * leading button and a send button. The text belongs to the caller: each edit goes out through the
 * change handler and sending passes no text, so the caller reads and clears its own value.
 */
import type { ReactNode } from "react";
import { Platform, TextInput, type TextInputProps, type TextStyle } from "react-native";
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText, MAX_FONT_SCALE } from "./AppText";
import { BottomBar } from "./BottomBar";
import { IconButton } from "./IconButton";
import { Row } from "./Stack";

/**
 * Beyond this height the box stops growing and its text scrolls inside it.
 */
const MAX_INPUT_HEIGHT = 120;
/**
 * Also the minimum height of the input, so a box with one line is as tall as the send button. The
 * row aligns to the bottom, which keeps the button by the last line as the box grows.
 */
const SEND_SIZE = 40;
/** A phone's multiline input grows by itself; a browser's has to be told. */
const GROWS = Platform.select({ web: { fieldSizing: "content" } as TextStyle });

/** A text box that grows with its text. The placeholder is also its spoken name. */
export function MessageInput({ style, ...props }: TextInputProps) {
  // Props are spread after the defaults, so a caller can replace the spoken name or the
  // placeholder colour; its style is merged last.
  const { colors, type, space, radius, border } = useTheme();
  return (
    <TextInput
      multiline
      aria-label={props.placeholder}
      placeholderTextColor={colors.text2}
      maxFontSizeMultiplier={MAX_FONT_SCALE}
      {...props}
      style={[
        type.inputValue,
        {
          minHeight: SEND_SIZE,
          maxHeight: MAX_INPUT_HEIGHT,
          paddingVertical: space.scale[8],
          paddingHorizontal: space.scale[16],
          borderRadius: radius.row,
          borderWidth: border.hairline,
          borderColor: colors.inputBorder,
          backgroundColor: colors.bg,
          color: colors.text1,
          outlineColor: colors.accent,
        },
        GROWS,
        style,
      ]}
    />
  );
}

interface ComposerProps {
  value: string;
  onChangeText: (text: string) => void;
  onSend: () => void;
  placeholder: string;
  /**
   * Locks the input as well as the send button.
   */
  disabled?: boolean;
  /**
   * Blocks only the send button, so the text can still be edited meanwhile.
   */
  sending?: boolean;
  /** There is something to send even without a text. */
  hasAttachments?: boolean;
  /** A line above the input. */
  notice?: string;
  maxLength?: number;
  /** A button before the input. */
  leading?: ReactNode;
  /** Drawn above the input. */
  children?: ReactNode;
  testID?: string;
}

/** The message bar of a thread. */
export function Composer({
  onSend,
  disabled = false,
  sending = false,
  hasAttachments = false,
  notice,
  maxLength = 4000,
  leading,
  children,
  testID = "composer",
  ...input
}: ComposerProps) {
  const t = useT();
  const { colors } = useTheme();
  // A text of blanks alone, such as "  ", trims to nothing and can't be sent without an
  // attachment. The same flag drives the button's colours and its disabled state, so they can't
  // disagree.
  const canSend = !disabled && !sending && (hasAttachments || input.value.trim() !== "");
  return (
    <BottomBar>
      {children}
      {Boolean(notice) && (
        <AppText role="status" variant="label" color="text2" center>
          {notice}
        </AppText>
      )}
      <Row gap={8} style={{ alignItems: "flex-end" }}>
        {leading}
        <MessageInput
          {...input}
          testID={`${testID}.input`}
          maxLength={maxLength}
          editable={!disabled}
          style={{ flex: 1 }}
        />
        <IconButton
          testID={`${testID}.send`}
          icon="send"
          iconSize={20}
          label={t("requests.send")}
          color={canSend ? "onFill" : "text2"}
          disabled={!canSend}
          onPress={() => onSend()}
          style={{
            width: SEND_SIZE,
            height: SEND_SIZE,
            backgroundColor: canSend ? colors.accent : colors.surface2,
          }}
        />
      </Row>
    </BottomBar>
  );
}
