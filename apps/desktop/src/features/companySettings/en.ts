export const en = {
  companySettingsModal: {
    title: "Company settings",
    tabs: {
      payroll: "Pension and NI",
      numbering: "Payroll IDs",
      holiday: "Holiday year",
      timesheets: "Timesheets",
      scheme: "PAYE scheme"
    },
    holidayYear: {
      title: "Holiday year",
      description: "Decides which leave year a day of holiday belongs to.",
      starts: "The holiday year starts",
      startDate: "On each employee's start date",
      fixed: "On the same day for everybody",
      day: "Day",
      month: "Month",
      ownerOnly: "Only the account owner can change the holiday year.",
      saved: "Holiday year saved",
      loadFailed: "The holiday year couldn't be loaded",
      saveFailed: "The holiday year couldn't be saved"
    },
    schemeCeased: {
      title: "End of the PAYE scheme",
      description: "Record the day on which the company stopped employing people. The final submission of a pay run then tells HMRC.",
      running: "Scheme running",
      ceasedOn: "Ceased on {date}",
      lockNote: "You can change or withdraw this until an FPS or EPS has told HMRC.",
      form: {
        date: "Date the scheme ceased",
        dateRequired: "Enter the date on which the scheme ceased",
        reason: "Reason",
        noReason: "Not given",
        save: "Record as ceased",
        recover: "Withdraw",
        success: "The PAYE scheme's status is saved",
        error: "The PAYE scheme's status couldn't be saved"
      },
      confirm: {
        saveTitle: "Record that the PAYE scheme has ceased?",
        saveText: "The next pay run of {name} will offer to tell HMRC that the scheme ceased on {date}.",
        recoverTitle: "Withdraw the end of the PAYE scheme?",
        recoverText: "{name} will count as a running scheme again."
      },
      reasons: {
        closure: "Business closed",
        merger: "Merger",
        acquisition: "Acquisition",
        insolvency: "Insolvency",
        other: "Other"
      }
    }
  },
  pensionScheme: {
    title: "Pension tax relief",
    description: "Applies to everybody in the workplace pension whose own record names no method. The pension provider tells you which one its scheme uses.",
    method: "Relief method",
    notSet: "No method is set. A pay run with pension contributions is refused until you choose one.",
    netPay: "Net pay arrangement",
    netPayHelp: "The whole contribution is deducted before tax is worked out.",
    reliefAtSource: "Relief at source",
    reliefAtSourceHelp: "80% of the contribution is deducted after tax. The provider claims the other 20% from HMRC.",
    ownerOnly: "Only the account owner can change the relief method.",
    save: "Save method",
    saved: "Relief method saved",
    loadFailed: "The relief method couldn't be loaded",
    saveFailed: "The relief method couldn't be saved"
  },
  niAssociation: {
    title: "Associated companies",
    description: "When companies carry on business in association, one person's earnings from them are added together for National Insurance.",
    companies: "In association with",
    linkedCount: {
      one: "In association with {count} other company.",
      other: "In association with {count} other companies."
    },
    none: "Not in association with any other company.",
    ownerOnly: "Only the account owner can change the association.",
    noOtherCompanies: "The account has no other company to link.",
    checkTitle: "Are the businesses in association? (HMRC guide CWG2, 3.4.1)",
    check: {
      q1: "Do the businesses serve a common purpose?",
      q2: "Do they share profits or losses?",
      q3: "Do they share accommodation to a significant degree?",
      q4: "Do they share staff?",
      q5: "Do they share equipment?",
      q6: "Do they share customers?"
    },
    checkNotEnough: "Having the same owners or directors is not enough on its own. The decision is yours: nothing here is stored.",
    help: "Ticking a company also links the companies that it is already associated with.",
    eaNote: "Employment Allowance has its own rule for connected companies. This setting doesn't change it.",
    save: "Save association",
    saved: "Association saved",
    loadFailed: "The association couldn't be loaded",
    saveFailed: "The association couldn't be saved"
  },
  numbering: {
    title: "Payroll ID numbering",
    description: "How the next new employee is numbered. Existing payroll IDs never change.",
    auto: "Number new employees automatically",
    autoHint: "When this is off, a payroll ID must be typed for each new employee.",
    format: "Format",
    formats: {
      detected: "Continue the existing series",
      numbers: "Numbers only",
      initials: "Company initials and a number",
      custom: "Own prefix and a number"
    },
    letters: "Letters",
    prefix: "Prefix",
    separator: "Separator",
    separators: {
      none: "None"
    },
    digits: "Digits, at least",
    nextNumber: "Next number",
    nextNumberHint: "Leave empty to carry on counting.",
    next: "Next payroll IDs",
    highestUsed: "Highest used so far: {id}",
    ambiguous: "Several series are used equally often. Choose another format.",
    tooLong: "These IDs would be longer than 35 characters.",
    from: {
      company: "Company setting",
      agent: "Account default",
      builtin: "Built-in default"
    },
    reset: "Use the default",
    ownerOnly: "Only the account owner can change the numbering.",
    saved: "Numbering saved.",
    loadFailed: "Could not load the numbering settings.",
    saveFailed: "Could not save.",
    defaults: {
      title: "Default payroll numbering",
      description: "For companies that have no numbering of their own and no payroll IDs yet.",
      saved: "Default numbering saved."
    }
  }
} as const;
