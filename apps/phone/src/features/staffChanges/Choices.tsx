/** Choices with a label and an error line, like the other fields of a form. */
import type { ReactNode } from "react";
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { FieldMessage } from "../../components/FieldParts";
import { Segment } from "../../components/Segment";
import { Column } from "../../components/Stack";
import { choiceBorder } from "../../components/surfaces";
import { Touchable } from "../../components/Touchable";
import { useTheme } from "../../theme/ThemeProvider";

interface ChoiceProps<Key extends string> {
  label: string;
  options: readonly { key: Key; label: string }[];
  value: Key | null;
  onChange: (key: Key) => void;
  error?: string;
}

interface LabelledProps {
  label: string;
  error?: string;
  role?: "group" | "radiogroup";
  children: ReactNode;
}

export function Labelled({ label, error, role = "group", children }: LabelledProps) {
  const { space } = useTheme();
  return (
    <View>
      <Column role={role} aria-label={label} gap={6}>
        <AppText variant="label" color="text2" style={{ marginLeft: space.scale[4] }}>
          {label}
        </AppText>
        {children}
      </Column>
      <FieldMessage error={error} />
    </View>
  );
}

export function SegmentField<Key extends string>({ label, error, ...segment }: ChoiceProps<Key>) {
  return (
    <Labelled label={label} error={error}>
      <Segment {...segment} />
    </Labelled>
  );
}

/** For options that are whole sentences, which a select would cut. */
export function RadioField<Key extends string>({
  label,
  error,
  options,
  value,
  onChange,
}: ChoiceProps<Key>) {
  const theme = useTheme();
  const { space, radius, size } = theme;
  return (
    <Labelled role="radiogroup" label={label} error={error}>
      {options.map(({ key, label: text }) => (
        <Touchable
          key={key}
          role="radio"
          aria-checked={key === value}
          onPress={() => onChange(key)}
          style={[
            choiceBorder(theme, key === value),
            {
              minHeight: size.touch,
              justifyContent: "center",
              paddingVertical: space.scale[8],
              paddingHorizontal: space.scale[16],
              borderRadius: radius.input,
            },
          ]}
        >
          <AppText variant="sub" weight={key === value ? 700 : 500}>
            {text}
          </AppText>
        </Touchable>
      ))}
    </Labelled>
  );
}
