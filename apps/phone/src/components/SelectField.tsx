/*
 * Shows the chosen labels in a box that opens a bottom sheet with the options, filtered by the
 * search text. With a single choice, a press on a row reports the value at once and closes the
 * sheet. In multiple mode presses change a draft, `ticked`, which is copied from the caller's
 * value on opening and handed back by the Done button. The box is drawn from the caller's `value`,
 * so it changes when the caller passes a new one.
 */
import { useState } from "react";
import { FlatList } from "react-native";
import { useT } from "../i18n/language";
import { matchesSearch } from "../lib/search";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { BottomSheet } from "./BottomSheet";
import { Button } from "./Button";
import { PickerBox } from "./FieldParts";
import { Icon } from "./Icon";
import { SearchBox } from "./SearchBox";
import { Touchable } from "./Touchable";

export interface SelectOption<Value extends string = string> {
  value: Value;
  label: string;
}

/**
 * `multiple` tells the two shapes apart, so testing it also settles whether `onChange` takes one
 * value or an array.
 */
type Choice<Value extends string> =
  | { multiple?: false; value?: Value | "" | null; onChange: (value: Value) => void }
  | { multiple: true; value?: readonly Value[]; onChange: (values: Value[]) => void };

type SelectFieldProps<Value extends string> = Choice<Value> & {
  label: string;
  options: readonly SelectOption<Value>[];
  placeholder?: string;
  locked?: boolean;
  error?: string;
  /** Shown at the top of the open sheet. */
  help?: string;
  testID?: string;
};

/**
 * Seven options are listed without a search box; the eighth brings it in.
 */
const MAX_OPTIONS_WITHOUT_SEARCH = 7;
const MAX_LIST_HEIGHT = 360;

interface OptionRowProps {
  label: string;
  kind: "radio" | "checkbox";
  isTicked: boolean;
  onPress: () => void;
}

/**
 * `kind` changes the announced role and nothing in the drawing: a ticked radio shows the same
 * check mark as a ticked checkbox.
 */
export function OptionRow({ label, kind, isTicked, onPress }: OptionRowProps) {
  const { space, colors } = useTheme();
  return (
    <Touchable
      role={kind}
      aria-checked={isTicked}
      onPress={onPress}
      style={{
        minHeight: space.scale[48],
        flexDirection: "row",
        alignItems: "center",
        gap: space.scale[12],
        paddingHorizontal: space.scale[4],
      }}
    >
      <AppText variant="inputValue" wrapsWhenLarge lines={1} style={{ flex: 1 }}>
        {label}
      </AppText>
      {isTicked && <Icon name="check" size={18} strokeWidth={2.4} color={colors.accent} />}
    </Touchable>
  );
}

/** A choice among four or more. In multiple mode only Done reports the selection. */
export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  // `multiple`, `value` and `onChange` stay on `props`, because TypeScript narrows them together
  // when `props.multiple` is tested.
  const { label, options, placeholder, locked, error, help, testID } = props;
  const t = useT();
  const [isOpen, setIsOpen] = useState(false);
  const [search, setSearch] = useState("");
  const [ticked, setTicked] = useState<Value[]>([]);
  // Both modes become one array. An unset single value, be it undefined, null or an empty string,
  // is filtered out and leaves an empty array.
  const chosen = (props.multiple ? [...(props.value ?? [])] : [props.value]).filter(
    Boolean,
  ) as Value[];
  // Labels follow the order of `options`, not of ticking: with options A, B, C and a value of [C,
  // A] the box reads "A, C" by label. A value without an option adds no label.
  const chosenLabels = options
    .filter(({ value }) => chosen.includes(value))
    .map((option) => option.label);

  // Starting afresh from `chosen` is what drops the ticks of a sheet that was closed without Done.
  function open(): void {
    setSearch("");
    setTicked(chosen);
    setIsOpen(true);
  }
  // A press in multiple mode toggles: with [A, B] ticked, B gives [A] and C gives [A, B, C]. The
  // sheet stays open for more.
  function pick(value: Value): void {
    if (props.multiple) {
      setTicked((now) =>
        now.includes(value) ? now.filter((one) => one !== value) : [...now, value],
      );
      return;
    }
    props.onChange(value);
    setIsOpen(false);
  }
  // Reports the ticks in the order they were made, and an empty array if none is left.
  function finish(): void {
    if (props.multiple) props.onChange(ticked);
    setIsOpen(false);
  }

  return (
    <>
      <PickerBox
        testID={testID}
        label={label}
        text={chosenLabels.join(", ")}
        placeholder={placeholder ?? t("common.search")}
        icon={locked ? "lock" : "chevD"}
        error={error}
        disabled={locked}
        onPress={open}
      />
      <BottomSheet visible={isOpen} onClose={() => setIsOpen(false)} title={label}>
        {Boolean(help) && (
          <AppText variant="bodySmall" color="text2">
            {help}
          </AppText>
        )}
        {options.length > MAX_OPTIONS_WITHOUT_SEARCH && (
          <SearchBox value={search} onChangeText={setSearch} />
        )}
        <FlatList
          style={{ maxHeight: MAX_LIST_HEIGHT }}
          keyboardShouldPersistTaps="handled"
          data={options.filter((option) => matchesSearch(option.label, search))}
          extraData={ticked}
          keyExtractor={({ value }) => value}
          renderItem={({ item }) => (
            <OptionRow
              label={item.label}
              kind={props.multiple ? "checkbox" : "radio"}
              isTicked={(props.multiple ? ticked : chosen).includes(item.value)}
              onPress={() => pick(item.value)}
            />
          )}
          ListEmptyComponent={
            search ? (
              <AppText color="text2" center>
                {t("common.noMatches")}
              </AppText>
            ) : null
          }
        />
        {props.multiple && <Button label={t("common.done")} onPress={finish} />}
      </BottomSheet>
    </>
  );
}
