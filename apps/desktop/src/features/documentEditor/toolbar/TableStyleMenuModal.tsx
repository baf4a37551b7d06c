/*
 * Edits the border style, width and colour of a table as a draft. Each control replaces one field
 * of the draft and keeps the others. The parent hears nothing until the form is submitted, when
 * `onApply` gets the whole style.
 */
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { Dialog } from "@quorvex/ui/Dialog";
import { SegmentedControl } from "@quorvex/ui/SegmentedControl";
import { type ReactNode, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { BORDER_COLORS, BORDER_STYLES, BORDER_WIDTHS, type TableStyle } from "../page/tables.ts";
import { texts } from "../texts.ts";
import { Swatch } from "./ToolMenu.tsx";

interface Props {
  initial: TableStyle;
  onApply: (style: TableStyle) => void;
  onClose: () => void;
}

export function TableStyleMenuModal({ initial, onApply, onClose }: Props) {
  const t = useT(texts);
  // The handlers spread the draft into a new object, so `initial` stays intact for the comparison
  // that tells Dialog whether something has changed.
  const [style, setStyle] = useState(initial);
  // For a colour, `value` is what is stored and compared, while `color` is only what the swatch
  // paints. A border colour that isn't in BORDER_COLORS leaves each swatch unselected and is
  // passed on as it was unless the user picks another.
  return (
    <Dialog
      title={t("documentEditor.table.styleTitle")}
      size="sm"
      onClose={onClose}
      isChanged={hasChanges(style, initial)}
      onSubmit={() => onApply(style)}
      submitLabel={t("documentEditor.table.apply")}
    >
      <Group title={t("documentEditor.table.borderStyle")}>
        <SegmentedControl<string>
          label={t("documentEditor.table.borderStyle")}
          options={BORDER_STYLES.map(({ value, labelKey }) => ({
            value,
            label: t(`documentEditor.table.styles.${labelKey}`),
          }))}
          value={style.borderStyle}
          onChange={(borderStyle) => setStyle({ ...style, borderStyle })}
        />
      </Group>
      <Group title={t("documentEditor.table.borderWidth")}>
        <SegmentedControl<string>
          label={t("documentEditor.table.borderWidth")}
          options={BORDER_WIDTHS}
          value={style.borderWidth}
          onChange={(borderWidth) => setStyle({ ...style, borderWidth })}
        />
      </Group>
      <Group title={t("documentEditor.table.borderColor")}>
        {BORDER_COLORS.map(({ value, color, labelKey }) => (
          <Swatch
            key={value}
            color={color}
            label={t(`documentEditor.table.colors.${labelKey}`)}
            selected={value === style.borderColor}
            onClick={() => setStyle({ ...style, borderColor: value })}
          />
        ))}
      </Group>
    </Dialog>
  );
}

/**
 * The legend names the fieldset for screen readers. The row of swatches depends on it, since each
 * swatch names only its own colour; the segmented controls also carry the title as their own
 * label.
 */
function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset>
      <legend className="mb-2 text-sm font-medium">{title}</legend>
      <div className="flex flex-wrap gap-2.5">{children}</div>
    </fieldset>
  );
}
