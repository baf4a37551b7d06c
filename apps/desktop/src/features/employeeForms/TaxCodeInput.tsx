/*
 * Renders the tax code field with a list of suggested codes. taxCodeMessage judges the current
 * value on each render, and its error comes before the form's own.
 */
import type { FieldProps } from "@quorvex/ui/Field";
import { TextInput } from "@quorvex/ui/TextInput";
import { useT } from "../../shared/i18n/language.tsx";
import { taxCodeMessage } from "./taxCodeMessage.ts";
import { texts } from "./texts.ts";

const SUGGESTED_CODES = "1257L S1257L C1257L BR 0T D0 D1 NT SBR S0T CBR C0T".split(" ");

type Props = FieldProps & {
  value: string;
  onChange: (value: string) => void;
  /**
   * Ids are unique in a document, so a second field on the same page needs its own.
   */
  listId?: string;
  showSavedAs?: boolean;
};

export function TaxCodeInput(props: Props) {
  // onChange is kept out of the spread so that the parent gets upper-case text: typing "br"
  // reports "BR".
  const { listId = "tax-code-suggestions", showSavedAs = true, onChange, ...field } = props;
  const { error, savedAs } = taxCodeMessage(field.value, useT(texts));
  return (
    <>
      <TextInput
        {...field}
        name="taxCode"
        placeholder="1257L"
        spellCheck={false}
        list={listId}
        error={error ?? field.error}
        hint={(showSavedAs && savedAs) || field.hint}
        onChange={(text) => onChange(text.toUpperCase())}
      />
      <datalist id={listId}>
        {SUGGESTED_CODES.map((code) => (
          <option key={code}>{code}</option>
        ))}
      </datalist>
    </>
  );
}
