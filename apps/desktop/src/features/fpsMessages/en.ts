/**
 * Holds the English texts for FPS problems, warnings, final submissions and late reasons. Some
 * keys are put together at run time, such as `fps.category.` plus a category or `finalChoice.`
 * plus a choice, so a search for the full key won't find their use. `{value}` is filled with the
 * rejected value.
 */
export const en = {
  fps: {
    currently: "(currently: “{value}”)",
    category: { data: "Fix this", system: "System issue" },
    notChecked:
      "The FPS couldn't be checked. Check it again; if that doesn't help, contact support.",
    problems: "Problems with the FPS",
    editEmployee: "Edit employee",
    editCompany: "Edit company",
  },
  companyRefs: { fpsWarningsTitle: "Left out of the FPS", fpsNoticesTitle: "Worth knowing" },
  finalChoice: {
    title: "Final submission",
    none: "Not a final submission",
    year: "Final submission of the tax year",
    ceased: "PAYE scheme has ceased",
  },
  lateReasons: {
    none: "No reason",
    A: "A – Notional payment: to an expat, by a third party or overseas employer",
    B: "B – Notional payment: employment-related security",
    C: "C – Notional payment: other",
    D: "D – Payment subject to Class 1 NICs, but reported on a P11D for tax",
    D_2027: "D – Payment subject to Class 1 NICs, but not taxed through the payroll",
    F: "F – Impractical to report work done on the day",
    G: "G – Reasonable excuse",
    H: "H – Correction to an earlier submission",
  },
} as const;
