/*
 * Lets the user pick how company data appears in a document, from a grid with one tile for each
 * entry of cardTypes. A tile with a component draws the real card with sample data, and the one
 * without lists placeholder names. A click only reports the type: the selection itself belongs to
 * the parent.
 */
import { cn } from "@quorvex/ui/cn.ts";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { CircleCheck, Terminal } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { getCardLabels } from "./cards.tsx";
import { type CardType, cardTypes } from "./cardTypes.ts";

const EXAMPLES = [
  "logo",
  "companyName",
  "directorName",
  "address",
  "city",
  "postcode",
  "taxNo",
  "companyNo",
  "phone",
];

interface Props {
  selectedCardType: CardType;
  onCardTypeSelect: (type: CardType) => void;
  onClose: () => void;
}

/**
 * The whole tile is clickable without being a button: the `after` layer of the button inside it
 * stretches over the tile. So the card's heading and table don't have to sit inside a button.
 */
export function TemplateModal({ selectedCardType, onCardTypeSelect, onClose }: Props) {
  const t = useT(texts);
  // Names and places follow the language, while the numbers and the postcode are fixed. The keys
  // are the company fields that the cards read.
  const sample = {
    companyName: t("documentEditor.templates.sample.companyName"),
    directorName: t("documentEditor.templates.sample.directorName"),
    city: t("documentEditor.templates.sample.city"),
    address: t("documentEditor.templates.sample.address"),
    companyNo: "12345",
    taxNo: "9876543210",
    postcode: "SW1A 1AA",
  };

  return (
    <Dialog
      title={t("documentEditor.templates.pickTitle")}
      size="lg"
      onClose={onClose}
      footer={<DialogCancel>{t("documentEditor.templates.cancel")}</DialogCancel>}
    >
      <div className="grid grid-cols-2 gap-4">
        {cardTypes.map((type) => {
          // Compared by identity, so the parent has to pass an entry of cardTypes itself, as
          // cardTypeOf returns, and not a copy with the same id.
          const isSelected = type === selectedCardType;
          return (
            <div
              key={type.id}
              className={cn(
                "relative flex flex-col gap-2 rounded-lg border border-line-strong p-3 hover:border-control",
                isSelected && "border-accent bg-accent-soft/60 ring-1 ring-accent",
              )}
            >
              <button
                type="button"
                aria-pressed={isSelected}
                onClick={() => onCardTypeSelect(type)}
                className="flex items-center justify-between font-semibold after:absolute after:inset-0 after:z-1"
              >
                {t(type.nameKey)}
                {isSelected && <CircleCheck className="text-accent-ink" />}
              </button>
              {type.component ? (
                <div className="light font-[Arial,sans-serif] leading-normal text-ink">
                  <type.component company={sample} labels={getCardLabels(t)} />
                </div>
              ) : (
                <VariableTemplate />
              )}
            </div>
          );
        })}
      </div>
    </Dialog>
  );
}

/**
 * Fills the tile of the type whose component is null. Names are shown literally in double braces,
 * so city reads {{city}}.
 */
function VariableTemplate() {
  const t = useT(texts);
  return (
    <>
      <p className="flex items-center gap-2 text-sm text-muted">
        <Terminal />
        {t("documentEditor.templates.variablesDesc")}
      </p>
      <ul className="flex flex-wrap gap-1.5">
        {EXAMPLES.map((name) => (
          <li key={name}>
            <code className="rounded-sm border bg-surface px-1.5 py-0.5 text-xs">{`{{${name}}}`}</code>
          </li>
        ))}
      </ul>
    </>
  );
}
