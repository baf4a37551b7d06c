/**
 * What the server still does for older desktops, and for programs outside that work out pay as the desktop of revision 58 does. Each
 * has the first revision of the desktop (`CLIENT_REV`) that doesn't need it. They stay while `MIN_CLIENT_REV` can be unset: without
 * them, such a program could pay only some of its staff.
 */
export const CONCESSIONS = {
  /** `register` refuses every new account with a text: the desktop would take a success for a sign-in. */
  signsInOnRegistering: 53,
  /** `comparisons` reads a missing statutory payment as 0. */
  leavesOutZeros: 58,
  /** `payrollReference` still has `fps`. */
  readsFpsReference: 58,
  /**
   * The desktop edits tasks, events and mail drafts as their lists gave them. Lists of drafts have short bodies, and a
   * save keeps what the list had left out.
   */
  editsFromList: 59,
  /** A save without `loadedDigest` replaces what somebody else changed meanwhile. */
  savesWithoutDigest: 60,
  /** An import without `others` adds somebody who was added meanwhile a second time. */
  importsWithoutOthers: 60,
  /** `checkForAnyDesktop` accepts a payment that leaves sick days of earlier periods open. */
  leavesEarlierSickDays: 60,
  /** `withReview` keeps sick days open that the clerk has to settle by hand: the desktop's review doesn't name them. */
  namesNoSickDays: 60,
  /** `besideLeave` works out the salary for the days outside a leave by HMRC's months: the desktop sends no `salaryPart`. */
  sendsNoSalaryPart: 61,
  /** `withPaidBefore` fills in up to which day other software paid a leave: the desktop pays it from its first day. */
  paysLeaveAgain: 61,
  /** `previewFor` and `appliedFor` give the issues of an hours file only codes that the desktop has texts for. */
  knowsFewerImportIssues: 62,
  /** `apply` pays hours for another pay frequency without being told: the desktop can't tick "Add them anyway". */
  cannotTickFrequency: 63,
  /** `checkForAnyDesktop` accepts tax on the Week1/Month1 basis: the desktop doesn't know `noEarlierPayIn`. */
  taxesOnMonth1: 63,
  /** A save of a task or an event without `descriptionDigest` replaces the description that somebody else saved meanwhile. */
  savesOverDescriptions: 63,
  /** `appliedFor` names who has only hours that a salary pays: the desktop doesn't know `salaries` of a preview. */
  knowsNoImportedSalaries: 65,
  /** `upload` leaves out saved mappings for files with names only: the desktop can't ask whose hours they are. */
  asksForNoPeople: 66,
  /** `previewFor` and `linedPayFor` give overtime without its hours as a bonus: the desktop can't price it. */
  needsOvertimeHours: 66,
  /** `previewFor` has the notes of an hours file among the warnings: the desktop hides an info that it doesn't know. */
  hidesNotes: 66,
  /** `checkForAnyDesktop` accepts sums by the rules of revision 66, which the calculation keeps behind `rulesOf`. */
  calculatesByOlderRules: 67,
  /** `overpaidLeaveOf` leaves the correction of leave pay to the next payment: the desktop's review doesn't name it. */
  namesNoOverpaidLeave: 67,
  /** `incomeTax` leaves out an earlier job behind `rulesOf`: the desktop counts its pay only for starters with a P45. */
  countsNoEarlierJob: 68,
  /** `advisedPenceOf` lets the month's sick days take their share of what a button has added, too, behind `rulesOf`. */
  sharesAdvisedSalary: 70,
  /** `olderSettles` and `paidHoursOf` tell by the figures which hours from the phone were settled: the desktop sends no `paidHours`. */
  sendsNoPaidHours: 70,
  /** `recentPayrolls` have `settledHours`: the desktop can't read `paidHours`. */
  readsSettledHours: 70,
} as const satisfies Record<string, number>;

export type Concession = keyof typeof CONCESSIONS;
