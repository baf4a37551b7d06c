export const en = {
  howItWorks: "How it works",
  awe: "Average weekly earnings",
  aweMonthly: "{amount} a month",
  weekdays: ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"],
  savedCheckAmount: "The record is saved. Check the amount below, then save again.",
  statutoryHmrc: {
    saveFailed: "The record couldn't be saved",
  },
  shortService: {
    giveForm:
      "{type} is only for employees who started by {latest}. This one started on {started}: give form {form} instead. Earlier work can count too, for example in a business that you took over.",
    noForm:
      "{type} is only for employees who started by {latest}. This one started on {started}, so none is due. Earlier work can count too, for example in a business that you took over.",
  },
  end: {
    action: "End {type}",
    title: "End {type} for {name}?",
    message:
      "If the employee is back at work, choose “Cancel” and enter the last day. This clears the whole record: days that aren't paid yet will not be paid.",
  },
  names: {
    ssp: "Statutory Sick Pay",
    smp: "Statutory Maternity Pay",
    sap: "Statutory Adoption Pay",
    spp: "Statutory Paternity Pay",
    shpp: "Shared Parental Pay",
    spbp: "Statutory Parental Bereavement Pay",
    sncp: "Statutory Neonatal Care Pay",
  },
  info: {
    ssp: [
      "SSP is paid for qualifying days, the days on which the employee normally works, for up to 28 weeks.",
      "From 6 April 2026 it is due from the first day of sickness, at the flat weekly rate or 80% of average weekly earnings if that is lower.",
      "Earlier sickness has three unpaid waiting days, and needs earnings at the lower earnings limit.",
      "Absences up to eight weeks apart are linked and count as one.",
      "Employers can't recover SSP from HMRC.",
    ],
    smp: [
      "SMP is paid for up to 39 weeks.",
      "The first six weeks are paid at 90% of average weekly earnings. The rest are paid at {statRate} a week in {statYear}, or 90% if that is lower.",
      "The employee needs 26 weeks' service by the 15th week before the baby is due, and average earnings of at least {statLel} a week.",
      "The employer recovers most or all of it through the EPS.",
    ],
    sap: [
      "SAP is paid to one adopter for up to 39 weeks.",
      "The first six weeks are paid at 90% of average weekly earnings. The rest are paid at {statRate} a week in {statYear}, or 90% if that is lower.",
      "The employee needs 26 weeks' service by the week of the match, and average earnings of at least {statLel} a week.",
    ],
    spp: [
      "SPP is paid for one or two weeks after a birth or an adoption.",
      "It is {statRate} a week in {statYear}, or 90% of average weekly earnings if that is lower.",
      "The employee needs 26 weeks' service and average earnings of at least {statLel} a week.",
    ],
    shpp: [
      "Parents can share up to 37 weeks of pay when maternity or adoption pay is ended early.",
      "It is {statRate} a week in {statYear}, or 90% of average weekly earnings if that is lower.",
      "The FPS must name the employee's partner.",
    ],
    spbp: [
      "SPBP is paid for one or two weeks after the death of a child under 18, or a stillbirth.",
      "The weeks must be taken within 56 weeks of the death.",
      "It is {statRate} a week in {statYear}, or 90% of average weekly earnings if that is lower.",
      "Northern Ireland has its own rules, and its FPS needs the workplace postcode.",
    ],
    sncp: [
      "One week is paid for every seven days in a row that a newborn baby is in neonatal care, up to 12 weeks.",
      "The weeks must be taken within 68 weeks of the birth.",
      "It is {statRate} a week in {statYear}, or 90% of average weekly earnings if that is lower.",
    ],
  },
  sspWarnings: {
    SSP_AWE_MISSING:
      "Average weekly earnings are missing, so some days pay nothing yet. Enter them.",
    SSP_REG5_EXCLUDED:
      "The absence began before 6 April 2026 and the transitional rules exclude it from SSP.",
    SSP_LEL_BEFORE_6_APRIL_2026:
      "Earnings were below the lower earnings limit, so days before 6 April 2026 pay no SSP.",
    SSP_LIMIT_REACHED: "The limit of 28 weeks is reached. Give SSP1 now if you haven't.",
    SSP_RATE_YEAR_ESTIMATED:
      "This tax year's SSP rate isn't known yet, so the latest known rate is used.",
    SSP_NO_PERIOD: "The pay period couldn't be worked out.",
    SSP_NOT_IN_THIS_PAYMENT: "This kind of payment carries no SSP.",
    SSP_OPEN_ABSENCE_ASSUMED:
      "The absence has no last day, so the employee is taken to be sick until the period ends.",
  },
  sspModal: {
    qualifyingDays: "Qualifying days: the days that the employee normally works",
    absence: "Absence {number}",
    add: "Add an absence",
    remove: "Remove absence {number}",
    start: "First day sick",
    end: "Last day sick",
    open: "Still off sick",
    manual: "Enter the average earnings myself",
    payMode: "Pay during the absence",
    payModes: {
      deduct: "Deduct sick days and pay SSP",
      company: "Keep full pay, with SSP included",
    },
    more: "More options",
    ownPattern: "Qualifying days of this absence, if they differ",
    ineligible: "Reason why no SSP is due",
    ineligibleHint: "Leave this empty if SSP is due.",
    notPiw: "This absence is too short to count for SSP.",
    notKnown: "The sick pay isn't known yet.",
    ssp: "SSP for this absence:",
    sspToDate: "SSP up to today:",
    days: "Days: {sick} sick, {qds} qualifying, {waiting} waiting, {paid} paid",
    weekly: "{rate} a week ({year} rules)",
    problems: {
      start: "Enter the first day.",
      end: "Enter the last day, or tick “Still off sick”.",
      order: "The last day can't be before the first.",
      pattern: "Tick at least one qualifying day.",
    },
    reasons: {
      INELIGIBLE: "Marked as not eligible for SSP.",
      REG5_EXCLUDED: "Excluded by the transitional rules of April 2026.",
      BELOW_LEL: "Earnings are below the lower earnings limit.",
      THREE_YEARS: "The linked absences have lasted more than three years.",
      LIMIT_REACHED: "The limit of 28 weeks is reached.",
    },
    awe: {
      manual: "entered by you",
      notYet: "not known yet",
      method: {
        weekly: "weekly pay",
        monthly: "monthly pay",
        "changed-pattern": "changed pay frequency",
        "new-starter-days": "new starter",
        "new-starter-weeks": "new starter",
        "new-starter-months": "new starter",
        "history-short": "estimated from a short pay history",
        contractual: "contractual pay",
        manual: "entered by hand",
      },
      divisor: {
        months: "months: {n}",
        weeks: "weeks: {n}",
        days: "days: {n}",
      },
    },
  },
  smpModal: {
    relevantDate: "Date the baby is due",
    relevantDateHint: "From the MATB1 certificate",
    startDate: "First day of SMP",
    endDate: "Last day of SMP",
    endDateHint: "Only if it ends early",
    totalWeeks: "Weeks of pay",
    manualAweHint: "If the pay history here is short",
    paidBefore: "Paid elsewhere up to",
    paidBeforeHint: "If other software paid earlier weeks",
    awePending:
      "The average weekly earnings can't be calculated yet. Save again after the qualifying week, or enter them.",
    problems: {
      relevantDate: "Enter the date the baby is due.",
      startDate: "Enter the first day of SMP.",
      totalWeeks: "Enter a number from 1 to {max}.",
    },
  },
} as const;
