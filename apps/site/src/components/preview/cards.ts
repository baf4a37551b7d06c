/**
 * Lists the previewable forms with their addresses and texts. `as const` keeps each `href` a
 * literal type, from which `Preview` derives the paths it accepts: an address added here is
 * accepted there, and a mistyped one doesn't compile.
 */
export const CARDS = [
  {
    href: "/preview/p60",
    title: "P60",
    subtitle: "End of Year Certificate",
    description: "Yıl sonu sertifikası — pay, tax, NIC, statutory payments, loan kesintileri.",
  },
  {
    href: "/preview/p45",
    title: "P45 · 1A",
    subtitle: "Details of Employee Leaving Work",
    description:
      "Part 1A — Copy for employee. Boxes 1–13: leaving date, tax code, pay/tax to date.",
  },
  {
    href: "/preview/p45-part2",
    title: "P45 · 2",
    subtitle: "Copy for new employer",
    description:
      "Part 2 — boxes 1–7 + çalışan/yeni işveren yönlendirme notları (JSA/ESA, P50, P85).",
  },
  {
    href: "/preview/p45-part3",
    title: "P45 · 3",
    subtitle: "New employee details",
    description:
      "Part 3 — yeni işveren doldurur. Boxes 8–18: new PAYE ref, start date, job title, declaration.",
  },
] as const;
