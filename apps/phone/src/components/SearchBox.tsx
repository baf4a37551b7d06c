import { TextInput } from "react-native";
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { MAX_FONT_SCALE } from "./AppText";
import { inputBoxStyle } from "./FieldParts";
import { Icon } from "./Icon";
import { Row } from "./Stack";

interface SearchBoxProps {
  value: string;
  onChangeText: (text: string) => void;
  placeholder?: string;
  testID?: string;
}

export function SearchBox({ placeholder, ...input }: SearchBoxProps) {
  const theme = useTheme();
  const { size, radius, colors, type, space } = theme;
  const t = useT();
  const label = placeholder ?? t("common.search");
  return (
    <Row
      gap={8}
      style={[
        inputBoxStyle(theme, false),
        {
          minHeight: size.touch,
          borderRadius: radius.search,
          paddingLeft: space.scale[12],
          paddingRight: space.scale[12],
        },
      ]}
    >
      <Icon name="search" size={20} color={colors.text2} />
      <TextInput
        {...input}
        aria-label={label}
        placeholder={label}
        placeholderTextColor={colors.text2}
        autoCorrect={false}
        autoCapitalize="none"
        returnKeyType="search"
        maxFontSizeMultiplier={MAX_FONT_SCALE}
        style={[type.inputValue, { flex: 1, minWidth: 0, color: colors.text1, padding: 0 }]}
      />
    </Row>
  );
}
