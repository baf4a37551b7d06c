/** What the topics of the seven statutory payments share. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Both, StepDraft } from "../../topic.ts";

/**
 * Adds the sick pay card to the parental ones, so the helpers below also serve the sick pay topic.
 */
type Card = StatutoryLeaveType | "ssp";

const MENU_BUTTON = "[[employeeProfile.statutorySettings.title]]";
/**
 * The card id is the last part of the label key: "smp" gives
 * [[employeeProfile.configure.cards.smp]]. An id without such a label has no name to show.
 */
const cardLabel = (card: Card) => `[[employeeProfile.configure.cards.${card}]]`;

export const WHERE_PROFILE = [
  "[[navigation.companies]]",
  "[[companyCard.buttons.employeeList]]",
  "⋯",
  "[[employees.actions.view]]",
];

/**
 * Copies the path to the profile into a new array, so WHERE_PROFILE itself doesn't change. For
 * "spp" the result has six entries: the four shared ones, the menu button and the card's label.
 */
export const WHERE_STAT = (card: Card): string[] => [
  ...WHERE_PROFILE,
  MENU_BUTTON,
  cardLabel(card),
];

/**
 * The (1) in both texts points at the card on the screenshot, so each card needs its own picture
 * with that mark, such as sta-menu-sap.
 */
export function menuStep(card: Card): StepDraft {
  return {
    image: `sta-menu-${card}`,
    title: ["Choose the payment", "Ödeneği seçin"],
    text: [
      `At the top of the profile choose ${MENU_BUTTON}, then ${cardLabel(card)} (1).`,
      `Profilin üstündeki ${MENU_BUTTON} düğmesine, ardından ${cardLabel(card)} (1) kartına tıklayın.`,
    ],
  };
}

/**
 * The words are the same for each payment, but the picture isn't: "ssp" asks for info-ssp.
 */
export function STAT_INFO(card: Card): StepDraft {
  return {
    kind: "info",
    image: `info-${card}`,
    title: ["The rules in short", "Kısaca kurallar"],
    text: [
      "[[statutoryForms.howItWorks]], at the bottom left of the form, sums up the rules of this payment.",
      "Formun sol altındaki [[statutoryForms.howItWorks]] düğmesi bu ödeneğin kurallarını özetler.",
    ],
  };
}

export const OFF_PAYROLL_CHECK: Both = [
  "An off-payroll (IR35) worker gets no statutory pay from you, so the cards are locked.",
  "Off-payroll (IR35) çalışanına yasal ödenek ödemezsiniz; bu yüzden kartlar kilitlidir.",
];

/**
 * Names the leaves that lock sick pay. Keep it in line with the sick pay topic, where those same
 * three leaves end an open sickness.
 */
export const ONE_AT_A_TIME_CHECK: Both = [
  "Only one leave runs at a time. The other cards show [[employeeProfile.configure.disabled]] until its last day has passed. Sick pay is locked only during maternity, adoption or neonatal care leave.",
  "Aynı anda tek bir izin işler. Son günü geçene kadar diğer kartlarda [[employeeProfile.configure.disabled]] yazar. Hastalık ödeneği yalnızca doğum, evlat edinme ya da yenidoğan bakımı izninde kilitlidir.",
];
