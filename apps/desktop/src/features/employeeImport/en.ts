export const en = {
  importWizard: {
    title: "Import employees",
    stepsLabel: "Import steps",
    steps: {
      file: "File",
      preview: "Preview",
      mapping: "Columns",
      ids: "Check",
      result: "Result",
    },
    chooseFile: "Employee file",
    fileHint:
      "A CSV or Excel file with a header row and one employee on each row, or an XML file with one <employee> element for each",
    invalidAny: "Choose a CSV, Excel or XML file",
    invalidFile: "Choose a file in the {format} format",
    invalidExcel: "Choose an Excel workbook (.xlsx or .xls)",
    readError: "The {format} file couldn't be read. Check the file and choose it again.",
    reading: "Reading {name}",
    row: "Row",
    rowsFound: {
      one: "{count} row was read, not counting the header.",
      other: "{count} rows were read, not counting the header.",
    },
    otherSheets: {
      title: "Not imported: {sheets}",
      sheet: { one: "sheet “{name}” ({count} row)", other: "sheet “{name}” ({count} rows)" },
      text: "One sheet is read at a time. To import another, move it to the front of the workbook and choose the file again.",
    },
    selectColumn: "Choose a column",
    unnamedOption: "Unnamed column",
    noColumn: "Don't import",
    unusedColumns: "These columns aren't imported: {columns}.",
    allColumnsUsed: "Every column of the file has a field.",
    chooseNames:
      "Choose a column for “First name” and for “Last name”. If one column has both names, choose it for both.",
    start: "Import",
  },
  employeeImport: {
    categories: {
      all: "All",
      personal: "Personal",
      address: "Address",
      employment: "Employment",
      tax: "Tax and NI",
      pension: "Pension",
    },
    fields: {
      payrollId: "Payroll ID",
      firstName: "First name",
      middleName: "Middle name",
      lastName: "Last name",
      title: "Title",
      gender: "Gender",
      dateOfBirth: "Date of birth",
      email: "Email",
      phone: "Phone",
      mobilePhone: "Mobile phone",
      nicNumber: "NI number",
      passportNo: "Passport number",
      fullAddress: "Address",
      city: "Town or city",
      postcode: "Postcode",
      foreignCountry: "Foreign country",
      addressAbroad: "Address abroad",
      workplacePostcode: "Workplace postcode",
      jobTitle: "Job title",
      dateStarted: "Start date",
      leavingDate: "Leaving date",
      payrollType: "Pay frequency",
      salaryType: "Pay type",
      fixedSalary: "Annual salary",
      hourlyPrice: "Hourly rate",
      hoursTotal: "Hours per pay period",
      hoursBand: "Hours band",
      irregularPayment: "Irregular payments",
      offPayrollWorker: "Off-payroll worker",
      starterType: "Starter declaration",
      taxCode: "Tax code",
      basisNonCumulative: "Week 1/month 1",
      nicCategory: "NI category",
      studentLoan: "Student loan",
      studentLoanPlan: "Student loan plan",
      pgLoan: "Postgraduate loan",
      workplacePension: "Workplace pension",
      employeeRate: "Employee rate",
      employerRate: "Employer rate",
      pensionReliefMethod: "Tax relief method",
    },
    help: {
      leavingDate: "Whoever has left by today isn't imported.",
      payrollType: "Weekly, fortnightly, four-weekly or monthly, or a code such as M1.",
      salaryType:
        '"fixed" or "hourly". Without it, a rate means hourly pay and a salary a fixed one.',
      taxCode: "For example 1257L, K475, BR, 0T, NT, D0 or S1257L.",
      nicCategory: "One letter, such as A, C, H or M.",
      dateOfBirth: "For example 07/03/1979 or 7 Mar 1979.",
      dateStarted: "For example 07/03/2024 or 7 Mar 2024.",
      fixedSalary:
        'Pounds for a whole year, whatever the pay frequency. A column "Monthly salary" and an amount such as £2,000 pm are converted.',
      hoursBand:
        "A to E, or the normal hours of a week. For hourly pay, these also give the hours of a pay period.",
      starterType: "A, B or C.",
      studentLoan: '"yes" or "no".',
      studentLoanPlan: "01, 02, 04 or 05.",
      workplacePension:
        '"yes" or "opt-in", "no" or "opt-out", or the employee\'s rate, such as 5%. If it is empty, a rate above 0 means yes.',
      pensionReliefMethod: '"net pay" or "relief at source". Empty means the company\'s setting.',
    },
    result: {
      processing: "Importing employees",
      done: "Import complete",
      partial: "Import partly complete",
      error: "Nobody was imported",
      summary: "{success} of {total} employees were added.",
      nothing: "There was no new employee to add.",
      unchanged:
        "The import doesn't change anybody's record. To change somebody's pay, edit the employee.",
      skipped: {
        ALREADY_HERE: { one: "{count} was already here.", other: "{count} were already here." },
        HAS_LEFT: { one: "{count} has left.", other: "{count} have left." },
        UNTICKED: { one: "{count} wasn't ticked.", other: "{count} weren't ticked." },
      },
      successToast: { one: "{count} employee added", other: "{count} employees added" },
      failedToast: { one: "{count} row wasn't imported", other: "{count} rows weren't imported" },
      failedTitle: "Correct these rows, and import a file with only them",
      download: "Download the result",
      downloadRefused: "Download these rows",
      problem: "Problem",
      unknownTitle: {
        one: "The outcome of {count} row is unknown",
        other: "The outcome of {count} rows is unknown",
      },
      unknownText:
        "The server didn't answer, so these employees may have been added. Check the employee list before you import them again. The result file names them.",
      unknownRow:
        "No answer from the server: check the employee list before you import this row again",
      notSent: "Not sent, because the server stopped answering",
      toDo: "Before the first pay run",
      people: "{count} people ({names})",
      notPayable: "can't be paid without “{fields}”.",
      toDoStarters: {
        one: "Edit the new employee and complete the starter information. Until then no FPS reports the start, and the tax may be wrong.",
        other:
          "Edit the {count} new employees and complete their starter information. Until then no FPS reports their start, and their tax may be wrong.",
      },
      toDoExisting: {
        one: "Edit the employee who moved from other software and enter the opening figures. Until then the tax year starts at £0.",
        other:
          "Edit the {count} employees who moved from other software and enter their opening figures. Until then their tax year starts at £0.",
      },
      openEmployees: "Open the employees",
    },
    resultFile: {
      headers: ["#", "Name", "Status", "Payroll ID", "Message"],
      status: {
        created: "created",
        skipped: "skipped (already here)",
        failed: "failed",
        unknown: "unknown",
      },
      skipped: {
        HAS_LEFT: "skipped (has left)",
        UNTICKED: "skipped (not ticked)",
      },
      changed: "previewed {previewed} was taken; got {payrollId}",
    },
  },
  idStep: {
    origin: {
      label: "Who is in this file?",
      new: "New employees",
      newText: "HMRC doesn't know them at this employer yet.",
      existing: "Moving from other payroll software",
      existingText: "HMRC knows their payroll IDs, so the IDs must stay the same.",
      mixed: "Some of each",
      mixedText: "Tick those who are moving.",
      paid: "Chosen because the file has “{columns}”: other software has paid whoever has an amount there.",
    },
    missing: {
      label: {
        one: "{count} new employee has no payroll ID",
        other: "{count} new employees have no payroll ID",
      },
      company: "Use the company's numbering",
      own: "Number them another way",
      empty: "Leave it empty",
    },
    own: {
      save: "Save this as the company's numbering",
    },
    name: "Name",
    moves: "Moving",
    movesOf: "{name} is moving from other software",
    idOf: "Payroll ID of {name}",
    pay: {
      title: "Pay",
      year: "{amount} a year",
      hour: "{amount} an hour",
      hours: "{amount} × {hours} hours",
      inFile: "In the file: {text}",
    },
    deductions: {
      title: "Deductions",
      niLetter: "NI {letter}",
      pension: "Pension {rate}%",
      noPension: "No pension",
    },
    days: { dateOfBirth: "Born {date}", dateStarted: "Started {date}" },
    remarks: "Remarks",
    include: "Import {name}",
    leftOut: {
      here: "Already here ({name}): skipped",
      left: "Left on {date}: skipped",
      unticked: "Not ticked: skipped",
      nobody: "No details of a person: skipped",
    },
    here: {
      text: "Already here, and skipped: {people}.",
      list: "List them",
    },
    automatic: "Automatic",
    checkFailed: "The payroll IDs couldn't be checked",
    onlyToMend: "Show only these",
    sameForOthers: {
      one: "The same for {count} other without one",
      other: "The same for {count} others without one",
    },
    sameForAlike: {
      one: "The same for {count} other with “{cell}”",
      other: "The same for {count} others with “{cell}”",
    },
    allReady: "Everybody can be imported.",
    usualFrequency: "Pay frequency, where the file has none",
    countedColumn: {
      text: "Are the numbers in the column “{column}” the payroll IDs of the previous software?",
      use: "Yes, use them",
    },
    salaryPeriod: {
      label: "The amounts in the column “{column}” are for",
      1: "a year",
      12: "a month",
      13: "four weeks",
      26: "two weeks",
      52: "a week",
      own: "each person's own pay period",
    },
    partTime: {
      label: "Some people work part-time. The amounts in the column “{column}” are",
      paid: "what people are paid",
      fullTime: "full-time salaries",
    },
    hoursFormat: {
      label: "In the column “{header}”, the digits after the point of “{cell}” are",
      minutes: "minutes",
      decimal: "hundredths of an hour",
    },
    nameOrder: {
      label: "In the column “{column}”, “{name}” begins with",
      firstName: "the first name",
      lastName: "the surname",
    },
    changes: {
      title: "What the import changes, adds or leaves out",
      changed: {
        line: "{column}: “{cell}” becomes {value} ({field}).",
        others: {
          one: "{count} more value of this column changes too.",
          other: "{count} more values of this column change too.",
        },
      },
      moved: {
        line: "{column}: “{cell}” is imported as “{field}”.",
        others: {
          one: "So is {count} more value of this column.",
          other: "So are {count} more values of this column.",
        },
      },
      no: "no",
      unusedPay: "These columns may matter for the pay, and aren't imported: {columns}.",
      headings: "These lines above people aren't imported: “{headings}”.",
      outside:
        "Above or below the list, the file says: “{texts}”. If it changes the pay, enter that in the records.",
      companies:
        "The file names several companies: {companies}. Everybody who is ticked is added to this one.",
      gender: "Where the file has no gender, it follows from the title.",
      letterA: "Where the file has no NI category, letter A is used.",
      letterM: "Where the file has no NI category, letter M is used, for people under 21.",
      bothLetters:
        "Where the file has no NI category, letter A is used, and M for people under 21.",
      fullWeekHoliday:
        "{people}: the file doesn't say on how many days a week they work, so their holiday is that of a full week, 28 days a year. For fewer days, change it in the record: 5.6 for each day worked in a week.",
      pension: "No pension column is imported, so nobody is put in a pension.",
      enrolment:
        "By law, most people aged 22 to State Pension age with more than {statEnrolmentPay} a year must be put in one.",
      pensionRates:
        "Where the file has no pension rate, the employee pays {employee}% and the employer {employer}%.",
      qualifyingEarnings:
        "Contributions are worked out on qualifying earnings: {statPensionFrom} to {statPensionTo} a year. For a scheme that counts the whole pay, they will be too low.",
    },
    refusedCount: {
      one: "{count} row can't be imported yet. Correct it here, or untick it.",
      other: "{count} rows can't be imported yet. Correct them here, or untick them.",
    },
    warningCount: {
      one: "Everybody can be imported. {count} row deserves a second look.",
      other: "Everybody can be imported. {count} rows deserve a second look.",
    },
    moreWarnings: {
      one: "{count} more row deserves a second look.",
      other: "{count} more rows deserve a second look.",
    },
    startedEarlier: {
      one: "{count} new employee started before this tax year. If payroll software has paid them at this employer, choose “{choice}”: HMRC could take a new payroll ID for a second job.",
      other:
        "{count} new employees started before this tax year. If payroll software has paid them at this employer, choose “{choice}”: HMRC could take new payroll IDs for second jobs.",
    },
    recent: {
      text: {
        one: "The start of {names} is recent, or still to come. If the old software hasn't paid this employee yet, HMRC must still be told of the start.",
        other:
          "{count} employees started only recently, or are still to start: {names}. If the old software hasn't paid them yet, HMRC must still be told of their start.",
      },
      areNew: { one: "Import as a new employee", other: "Import them as new employees" },
    },
    noneReady: "Nobody can be imported yet. Correct the rows first.",
    without: {
      title: { one: "Import without {count} row?", other: "Import without {count} rows?" },
      text: "These rows still have a problem. Afterwards you can download them as a file, correct them and import that file.",
      confirm: { one: "Import {count} employee", other: "Import {count} employees" },
    },
    issues: {
      required: "ID required (as in the previous software)",
      tooLong: "over 35 characters",
      charset: "HMRC does not accept: {bad}",
      empty: "invalid",
      twice: "same ID twice in the file",
      taken: "used by: {name}",
      takenByLeaver: "used by: {name} (left)",
      leavingDate: "This date can't be read. Correct it, or delete it if the employee hasn't left.",
      notAllowed: "This value isn't allowed.",
      pay: "Enter the pay of a year or of an hour. For other pay, such as that of a class, leave both empty and enter it in each pay run.",
      share:
        "This is a full-time salary, and the person works part-time. Enter what is paid in a year.",
      movedCells:
        "The row has more cells than the file has headings. In the file, put amounts with a comma in quotes, or leave the comma out.",
    },
    warnings: {
      noId: "no payroll ID (the FPS goes without one)",
      noStart: "Without it, HMRC isn't told that this employee has started.",
      numeric: "Excel stored it as a number — leading zeros may be lost",
      leaves: "Leaving date {date}: mark the employee as a leaver after the import.",
      rate: "The file says £{exact}. A rate has whole pence, so £{rounded} is taken.",
      hidden: "hidden in the spreadsheet: untick whoever has left",
      crossedOut: "has crossed-out cells in the spreadsheet: untick whoever has left",
      belowLeavers: "below “{heading}” in the file: untick whoever has left",
      ninoTwice: "same NI number as in a row above — only the first is added",
      pensionRate:
        "The file's cell has a number. Which rate is it? Without one, {statEmployeePension}% is taken.",
      partYear:
        "The file says {weeks} weeks a year. Is this the pay for those weeks, or for a whole year? Enter what is paid in a year.",
      fullWeek:
        "Calculated with a full-time week of {hours} hours. If it has others, enter what is paid in a year.",
      partYearHours:
        "The file says {weeks} weeks a year, and these hours count all 52. Enter the hours that are paid in a pay period.",
      shortHours: "Are these the hours of a whole pay period?",
      director:
        "Is this a director of the company? Then tick “Company director” in the employee's record after the import: NI is calculated differently.",
      otherContract:
        "Row {row}, which isn't imported, has other pay for the same person. Add it to this employee.",
      otherPay:
        "The file says {file}, and the record {record}. If the pay has changed, enter it in the record.",
      unread: "The file also says “{text}”. That isn't imported.",
      surname: {
        begins: "Is this the whole surname? The file has all the names in one column.",
        order: "Is this the surname? It may also be the first name.",
      },
      monthFirst:
        "The day is read first, but other dates in this file have the month first. Check this date.",
    },
  },
} as const;
