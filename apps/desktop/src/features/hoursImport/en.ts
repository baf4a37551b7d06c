export const en = {
  timesheetImport: {
    title: "Import hours",
    forPayday: "For the pay run of {date}",
    stages: {
      file: "File",
      mapping: "Columns",
      preview: "Preview",
      applied: "Result",
    },
    inColumn: "column “{column}”",
    inFile: "in the file: {number}",
    worksAt: "this person is at {company}",
    fixedByFileRates: "the file's rates would be enough",
    notBooked: "to count these days, choose “Holiday” in the payment",
    file: {
      freq: "Pay frequency",
      period: "The hours were worked in",
      thisPeriod: "This pay period",
      previousPeriod: "The previous pay period",
      label: "Timesheet file",
      types:
        "A timesheet as CSV, XLSX or JSON, up to 30 MB, with each person's payroll ID, NI number or name",
      again: "Go on with “{file}”",
      reading: "Reading the file…",
      sampleSummary: "Sample: one row an employee",
      sampleShift: "Sample: one row a shift",
    },
    phone: {
      name: "Hours from the phone app",
      waiting: {
        one: "Hours from the phone wait for the next pay run: {count} person",
        other: "Hours from the phone wait for the next pay run: {count} people",
      },
      more: "and {count} more",
      failed: "We couldn't check whether the employer entered hours on the phone.",
      discard: "Delete these hours",
      discardTitle: "Delete the hours from the phone?",
      discardText:
        "No pay run will offer them again. The employer isn't told, but can enter them once more.",
    },
    otherSheets: {
      title: "Not imported: the hours on {sheets}",
      text: "One sheet is read, and a second import replaces the first. If these hours are for this pay run, too, put all of them on one sheet, and import the file again.",
    },
    applied: {
      selected: {
        one: "{count} employee was added to the pay run",
        other: "{count} employees were added to the pay run",
      },
      rates: {
        one: "The new pay of {count} employee was saved on the record.",
        other: "The new pay of {count} employees was saved on their records.",
      },
      skipped: "Not paid, or only in part",
      more: "Not everything in the file is paid. The review says what is missing.",
    },
    replaced: {
      hours:
        "The hours of {before} are replaced by those of {now}. If both are owed, tick “Pay both” on step 1.",
      amounts:
        "The extra pay of {before} is replaced by that of {now}. If both are owed, tick “Pay both” on step 1.",
    },
    howTo: {
      title: "How to export hours from other software",
      quorvex: {
        name: "Spreadsheet",
        text: "Fill in one of the two samples and keep its headers. The columns are recognised, and employees are matched by payroll ID or NI number.",
      },
      deputy: {
        name: "Deputy",
        text: "Export the approved timesheets as CSV, with each employee's export code set to their payroll ID. Choose “One row a shift”, then map the code, the date and the hours by hand.",
      },
      rotacloud: {
        name: "RotaCloud",
        text: "Export the pay period's timesheets as CSV, with payroll IDs. Map the payroll ID and each column of hours by hand, and save the mapping for next time.",
      },
      planday: {
        name: "Planday",
        text: "Export the payroll report as CSV or XLSX. Choose “One row a pay line”, map the salary identifier to the payroll ID and the salary code to the pay code, then give each code its kind.",
      },
      brightpay: {
        name: "BrightPay",
        text: "Use the CSV file of hourly payments that was prepared for it. Its columns are recognised; check them before you go on.",
      },
      sage: {
        name: "Sage",
        text: "Use the timesheet file of payments, with a header row. Choose “One row a pay line”, then map the employee reference, the payment reference, the hours and the rate by hand.",
      },
    },
    mapping: {
      run: "Check the hours",
      noIds:
        "Which column says whose hours these are? Choose the payroll IDs or the NI numbers, or else the names.",
      beta: "This layout is recognised on a trial basis. Check every column.",
      start: "Worked from",
      end: "Worked to",
      dateRequired: "Enter the date.",
      saveAs: "Save this mapping as",
      saveAsHint: "Optional: next time this step is skipped",
      sheet: "Worksheet",
      layout: "Layout",
      layouts: {
        shift: "One row a shift",
        lines: "One row a pay line",
        summary: "One row an employee",
      },
      dateFormat: "Date format",
      hoursFormat: "Hours format",
      hoursFormats: {
        decimal: "Hours (7.5 or 7:30)",
        hhmm: "Only hours and minutes (7:30)",
        minutes: "Minutes (450)",
      },
      decimal: "Decimal mark",
      decimals: {
        dot: "Point",
        comma: "Comma",
      },
      column: "Column in the file",
      sample: "First values",
      target: "Import as",
      kind: "Kind",
      multiplier: "Multiplier",
      multiplierHint: "e.g. 1.5",
      multiplierRequired: "Enter it, or 1 for the usual rate",
      isIncluded: "“{total}” includes these hours",
      asksIncluded: "Does “{total}” include these hours?",
      answerRequired: "Choose an answer",
      kindRequired: "Choose how they are paid",
      payCodes: "Pay codes",
      codesOpen: "Choose below what each pay code of the file means.",
      payCodeRows: "rows: {n}",
      targets: {
        payrollId: "Payroll ID",
        nino: "NI number",
        displayName: "Name",
        date: "Date",
        periodStart: "Period start",
        periodEnd: "Period end",
        start: "Start time",
        end: "End time",
        breakMinutes: "Break",
        hours: "Hours",
        payCode: "Pay code",
        rate: "Hourly rate",
        multiplier: "Multiplier",
        amount: "Amount",
        flag: "Yes or no",
        ignore: "Don't import",
      },
      kinds: {
        normal: "Normal",
        overtime: "Overtime",
        overtimePay: "Overtime",
        holiday: "Holiday",
        sick: "Sick",
        bonus: "Bonus",
        commission: "Commission",
        ignore: "Don't import",
      },
      problems: {
        MAPPING_INVALID: "The mapping can't be read",
        MAPPING_LAYOUT: "The layout doesn't fit these columns",
        MAPPING_DATE_FORMAT: "Choose a date format",
        MAPPING_HOURS_FORMAT: "Choose an hours format",
        MAPPING_DECIMAL: "Choose a decimal mark",
        MAPPING_HEADER_ROW: "The headers must be in the first 20 rows",
        MAPPING_COLUMNS: "Map at least one column",
        MAPPING_SOURCE: "A mapped column isn't in the file",
        MAPPING_TARGET: "A column has an unknown target",
        MAPPING_KIND: "A column has an unknown kind",
        MAPPING_FLAG: "A yes or no column has an unknown meaning",
        MAPPING_MULTIPLIER:
          "Enter each multiplier as a number such as 1.5, or a fraction such as 4/3",
        MAPPING_SLOT: "A group of columns is invalid",
        MAPPING_DUPLICATE_TARGET: "Two columns are imported as the same thing",
        MAPPING_NO_KEY: "Choose the column with the payroll ID, the NI number or the name",
        MAPPING_NO_DATE: "Choose the column with the date of the shift",
        MAPPING_NO_HOURS:
          "Choose a column with hours, start and end times, or an amount such as a bonus. Anything else is entered in the pay run: tick the people to pay their salaries, type a lower pay for unpaid leave, and enter repaid expenses and deductions under “Adjustments”",
        MAPPING_PAY_CODES: "Give each pay code a kind",
        MAPPING_PEOPLE:
          "Somebody who was chosen for a name is no longer in this company. Import the file again",
      },
    },
    people: {
      title: "Whose hours are these?",
      text: "The file has names, but no payroll IDs. Check that each name has the right employee.",
      open: {
        one: "{count} name isn't paid",
        other: "{count} names aren't paid",
      },
      again: "Look through the names, then choose “Check the hours” again.",
      name: "Name in the file",
      nobody: "Nobody: isn't paid",
      hasLeft: "has left",
      twice: "Also chosen for “{name}”",
    },
    preview: {
      applicable: "Employees ready",
      rows: "Rows read",
      unmatched: "Rows not matched",
      errors: "Errors",
      tooMany: "One pay run takes at most {max} employees. Pay the others in a second run.",
      employee: "Employee",
      employees: "Employees",
      notes: "Notes",
      pay: "Pay",
      included: "{kind} {amount} included",
      salary: "Salary",
      onTop: "Salary + {amount}",
      twoDecimals: "Hours are paid to two decimals: 20 minutes are 0.33 hours.",
      row: "Row",
      none: "No employee has hours that can be paid",
      onlyBlocked: "Show only employees with errors",
      noneBlocked: "No employee has an error",
      errorRows: "Rows with errors, which are left out",
      unmatchedRows: "Rows that match no employee",
      useFileRates: "Pay the file's rates",
      saveRates: "Save them on the employees' records",
      ratesOnce:
        "The file's rates are paid this time only. If they stay so, save them on the records.",
      useHolidayRates: "Pay holiday at the 52-week rate",
      override: "Give a reason",
      otherFrequency: "Add them anyway",
      addAbsence: "Add the absence",
      report: "Download the problems",
      apply: "Add to the pay run",
    },
    override: {
      title: "Pay below the minimum wage",
      text: "In all, {name} would get {short} less than at the minimum wage of {rate} an hour ({band}). That is lawful in a few cases only. If {name} is an apprentice, enter “Apprenticeship began” on the employee's record instead. Your reason is kept in the audit log.",
      reason: "Reason",
      reasons: {
        ACCOMMODATION_OFFSET: "Accommodation offset",
        FAMILY_WORKER: "Family member who lives with the employer",
        OTHER: "Another reason",
      },
      note: "Explanation",
      noteHint: "From 10 to 500 characters",
      save: "Save the reason",
    },
    nmwReasons: {
      OFF_PAYROLL: "off-payroll worker",
      PENSION_PAYEE: "pension payee",
      DIRECTOR_NO_CONTRACT: "director without a contract",
      UNDER_16: "under 16",
      NO_RATES: "no rates for this period",
    },
    issues: {
      UNMATCHED: "No employee has this payroll ID or NI number",
      UNMATCHED_NO_ID: "The row has no payroll ID or NI number",
      UNMATCHED_NAME: "No employee was chosen for this name",
      ID_AMBIGUOUS: "Two employees have this payroll ID",
      NINO_AMBIGUOUS: "Two employees have this NI number",
      ID_NINO_CONFLICT: "The payroll ID and the NI number belong to different people",
      NAME_DIFFERS:
        "The file has the name “{name}” beside this payroll ID. Check whose hours these are",
      NAME_DIFFERS_BOTH:
        "The file has hours for both “{other}” and “{name}”, and this person is paid all of them. Check whose hours these are",
      NAME_DIFFERS_SHARED:
        "Another employee is called {name}, too, and this person is paid all hours beside that name. Check whose hours these are",
      ID_INVALID: "The payroll ID can't be read",
      NINO_INVALID: "The NI number isn't valid",
      VALUE_INVALID: "A number can't be read",
      HOURS_INVALID: "The hours don't fit the hours format or the decimal mark",
      HOURS_INVALID_TEXT:
        "“{text}” isn't a number of hours. Write the number in the file, such as 7.5",
      HOURS_INVALID_TEXT_REVIEW: "“{text}” isn't a number of hours",
      BREAK_IN_HOURS: "The break seems to be in hours. Write minutes, or 0:30",
      HOURS_MISSING: "The hours are missing",
      MERGED_CELLS:
        "The cell is merged over several rows, so it may be their total. Enter a number in each row of the file",
      HOURS_IMPOSSIBLE: "{hours} hours isn't possible",
      HOURS_IMPOSSIBLE_MANY:
        "{hours} hours are paid for {days} days. Does the file have the hours of a longer time?",
      NORMAL_HOURS_MISSING:
        "The file has no normal hours for this person. If no other file has them and the usual {hours} are due, enter them in the pay run",
      NEGATIVE_HOURS:
        "Negative values can't be imported. For a deduction, choose “Don't import” and enter it in the pay run",
      AMOUNT_MISSING: "The amount is missing",
      MULTIPLIER_INVALID: "The multiplier can't be read",
      MULTIPLIER_MISSING:
        "The overtime has no multiplier, so this person's hours are left out. Enter it in the file's columns, or 1 if the rate includes it",
      MULTIPLIER_MISSING_REVIEW:
        "The overtime has no multiplier, so this person's hours are left out. Enter them for the employee",
      OVERTIME_RATE:
        "Overtime is paid at {pay} an hour, because {rate} is multiplied. If {rate} is the whole rate, enter 1 as the multiplier",
      DATE_INVALID: "The date can't be read",
      DATE_MISSING: "The date is missing",
      TIME_INVALID: "The time can't be read",
      TIME_INVALID_TEXT: "“{text}” isn't a time",
      TIME_MISSING: "The start or end time is missing",
      TIME_HALF_UNCLEAR:
        "{start} to {end}: does it end in the afternoon or at night? Write the end like 5pm or 5am",
      OUTSIDE_PERIOD: "The dates are outside the work period",
      OUTSIDE_PERIOD_PART:
        "The hours from {start} to {end} are paid whole, though some days come after the work period. Leave them out of the next file",
      PAY_CODE_UNKNOWN: "The pay code “{payCode}” has no kind yet: go back and give it one",
      PAYMENT_NOT_TAXED: "A payment free of tax or NI can't be imported",
      ROW_TOO_LONG: "The row has more values than the file has headings",
      ROWS_LEFT_OUT: "Rows of the file that aren't paid because of errors: {rows}",
      ROWS_LEFT_OUT_DAYS:
        "The file's hours for {days} are outside the work period, so they aren't paid. If they are owed, import the file again for those days",
      ROWS_ADDED:
        "{rows} rows added together. If one of them corrects another, delete the old one from the file",
      ROWS_ADDED_NAME:
        "{rows} rows with this name were added together. If one corrects another, delete the old one. If they are two people, add payroll IDs to the file",
      ROWS_ADDED_TOTAL:
        "The last row has {hours} hours, as many as the other rows together, and is paid on top. If it is their total, delete it from the file",
      HOURS_FROM_CLOCK:
        "{hours} hours, from the start and end times, are paid beside {amount}. If {amount} is all that is due, write 0 hours in the file",
      HOURS_FROM_CLOCK_ALONE:
        "{hours} hours are from the start and end times, because the column of hours is empty there. If they aren't due, write 0 hours in the file",
      HOURS_OR_MINUTES:
        "{hours} is read as a decimal. If it means {clock}, write {clock} in the file",
      SHIFT_REPEATED: "The same hours are in the file twice, and are paid twice: {days}",
      SHIFT_LONG:
        "A shift ends on the next day and lasts more than 14 hours: {days}. Are its start and end right?",
      SHIFTS_AT_ONCE:
        "Two shifts of this row are at the same time. Leave only the times that were worked in the file",
      CLOCKS_CHANGED:
        "The clocks changed in this night, and the hours really worked are paid: {days}",
      ROWS_HIDDEN: "Includes rows that are hidden in the spreadsheet: {rows}",
      ROWS_CROSSED_OUT:
        "Includes rows with crossed-out cells: {rows}. If they aren't to be paid, delete them from the file",
      REMARK:
        "The file says “{text}” about this person. If it changes the pay, enter that for the employee",
      REMARK_OUTSIDE:
        "The file or its name also says {words}. Check whether any of it changes the pay",
      REMARK_PAY_DATE:
        "The file's pay date is {words}, but this payment is on {payDate}. Is it the right file?",
      TOO_MANY_LINES: "More than {max} different pay lines",
      DAY_OVER_24_HOURS: "More than 24 hours on {days}",
      EMPLOYEE_LEFT: "Left on {leftOn}",
      OPEN_PAYROLL: "Hours of these days have been paid before: pay only what is new",
      OPEN_PAYROLL_FILE: "The same file has been paid before",
      OTHER_FREQUENCY:
        "The imported hours are for another pay frequency. Import the file again, and choose this employee's under “Pay frequency”",
      RATE_DIFFERS: "The record's rate of {record} is paid, not the file's {file}",
      RATE_DIFFERS_REVIEW:
        "The record's rate of {record} is paid, not the file's {file}. If the file is right, type the rate in the pay run. If it stays so, change the record",
      RATE_DIFFERS_KIND: "{kind}: the record's rate of {record} is paid, not the file's {file}",
      RATE_DIFFERS_PAID: "The file's rate of {file} is paid, not the record's {record}",
      RATE_DIFFERS_KIND_PAID:
        "{kind}: the file's rate of {file} is paid, not the record's {record}",
      NO_RATE:
        "There is no hourly rate for these hours ({kind}). Add a column with the rate to the file, or enter the pay in the pay run",
      BONUS_EQUALS_PAY:
        "{amount} is added as a bonus, on top of the salary or the pay for the hours. If it is that pay, don't import this column",
      BONUS_EQUALS_PAY_DROPPED:
        "{amount} is already the pay for these hours, so it isn't added. If it is a bonus, enter it in the pay run",
      BONUS_EQUALS_PAY_DROPPED_MORE:
        "{amount} looks like the total pay, so it isn't added. By the record, the pay is {pay}, {difference} less. Check it, or enter a bonus in the pay run",
      COLUMN_NOT_IMPORTED:
        "The column “{header}” has numbers, but isn't imported. If these are hours or pounds to pay, choose “Hours” or “Amount” in the file's columns. Anything else, such as a number of nights or a deduction, is entered in the pay run",
      COLUMN_NOT_IMPORTED_REVIEW:
        "The column “{header}” has numbers, but isn't imported. If these numbers change the pay, enter them in the payment, with deductions under “Adjustments”",
      COLUMN_NOT_IMPORTED_TEXT:
        "“{text}” isn't imported ({header}), so it doesn't change the pay. If it should, enter that for the employee",
      COLUMN_NOT_IMPORTED_ADVICE:
        "The column “{header}” isn't imported, so what it says doesn't change the pay. If it should, enter that for the employee",
      COLUMN_NOT_IMPORTED_WORDS:
        "The column “{header}” isn't imported, so it doesn't change the pay. It says: {words}. Check whether any of it should",
      COLUMN_NOT_IMPORTED_BREAKS:
        "“{header}” isn't taken off the hours. If they include unpaid breaks, correct the hours",
      COLUMN_NOT_IMPORTED_BASIC_PAY:
        "“{header}” isn't paid to people with an hourly rate. Enter their hours in the pay run",
      COLUMN_NOT_IMPORTED_ROLLED_UP:
        "“{header}” isn't imported. If it is for days off, enter it in the pay run as “Holiday pay”. If it is due with each payment, choose “Rolled up” as the holiday pay in the employee's record, and import the file again",
      COLUMN_NOT_IMPORTED_COUNTED:
        "“{paidOnce}” is paid once. If it is the price for each of the “{header}”, enter the whole sum for the employee",
      COLUMN_NOT_IMPORTED_PAY:
        "“{kind}” of {amount} isn't paid from the file. If it is due, enter it for the employee",
      COLUMN_NOT_IMPORTED_PAY_HOURS:
        "“{kind}” of {hours} hours isn't paid from the file. If it is due, enter it for the employee",
      COLUMN_NOT_IMPORTED_EXTRA_HOURS:
        "These {hours} extra hours aren't paid from the file, because a salary has no hourly rate. Enter their pay in the pay run",
      COLUMN_NOT_IMPORTED_EXPENSES:
        "“{header}” isn't imported. Enter repaid expenses in the pay run's “Adjustments”, under “Payments free of tax and NI”, and taxed pay as a bonus",
      COLUMN_NOT_IMPORTED_UNIT:
        "The column “{header}” isn't in hours, so it isn't imported. Enter the hours in the pay run",
      COLUMN_NOT_IMPORTED_TAKEN_OFF:
        "“{header}” takes something off the pay, so it isn't imported. Enter it in the pay run's “Adjustments”, under “Deductions from net pay”",
      COLUMN_NOT_IMPORTED_UNPAID_TIME:
        "“{header}” isn't taken off the pay. If the pay includes that time, enter a lower one in the pay run",
      COLUMN_NOT_IMPORTED_HOLIDAY:
        "“{text}” isn't imported ({header}). Hours that the file has for it are paid with the others. Only if there are none, enter the holiday's hours in the pay run",
      COLUMN_NOT_IMPORTED_SICK:
        "“{text}” isn't imported ({header}), so the hours beside it are paid as work. If they weren't worked, lower them in the pay run. For sick pay, record the absence",
      COLUMN_NOT_IMPORTED_LEAVING:
        "“{text}” isn't imported ({header}). Whoever leaves is marked as a leaver in their record: only then does HMRC hear of it",
      COLUMN_NOT_IMPORTED_TIMES:
        "The column “{header}” has times, but isn't imported. If somebody worked then, choose “Start time” and “End time” in the file's columns",
      COLUMN_NOT_IMPORTED_TIMES_REVIEW:
        "The column “{header}” has times, but wasn't imported. If somebody worked then, add these hours to the payment",
      HOURS_DIFFER: "{hours} hours are imported, but the file adds them up to {other}",
      HOURS_DIFFER_CLOCK:
        "{hours} hours are imported, but the start, end and break come to {other}. If the breaks aren't paid, correct the hours",
      HOURS_DIFFER_COLUMN: "{hours} hours are imported, but the column “{header}” says {other}",
      HOURS_INCLUDED:
        "“{total}” is taken to include the hours of “{header}”, so these are paid once. If it doesn't, say so in the file's columns",
      HOURS_NOT_INCLUDED:
        "These hours are more than “{total}”, so it can't include them. Say so in the file's columns",
      HOURS_OLDER: "The file says “{text}”. Check that it hasn't been paid before",
      HOURS_OLDER_PERIOD:
        "The file says “{text}”, but the hours are paid for {start} to {end}. Is it the right file, with all weeks?",
      AMOUNT_UNCLEAR:
        "“{header}” is added to the pay, in pounds. If it is a count or a deduction, choose “Don't import” and enter the money in the pay run",
      AMOUNT_UNCLEAR_EXPENSES:
        "“{header}” is taxed like a bonus. For repaid expenses, choose “Don't import” and enter them in the pay run's “Adjustments”, under “Payments free of tax and NI”",
      AMOUNT_UNCLEAR_TAKEN_OFF:
        "“{header}” is paid like a bonus, though it should be taken off. Choose “Don't import”, and enter it in the pay run's “Adjustments”, under “Deductions from net pay”",
      AMOUNT_UNCLEAR_HOURS:
        "“{header}” is paid on top of the hours of that kind. If it is the pay for them, import only one of the two columns",
      AMOUNT_UNCLEAR_RATE:
        "“{header}” isn't used: which hours is it for? In the file, name it like their column, or “Rate” if it is for all",
      AMOUNT_UNCLEAR_TRONC:
        "NI is taken from “{header}”, as from a bonus. There is none on money that a troncmaster shares out, so that can't be paid in this run",
      NOTES: "Note in the file: {notes}",
      OTHER_TABLE:
        "Another table begins here ({headings}), and its rows aren't imported. Import it as a file of its own, or enter it in the pay run",
      HOURS_OR_MONEY:
        "The numbers in “{header}” are paid as hours. If they are pounds, import the column as an amount. If they are anything else, such as days, choose “Don't import” and enter the pay in the pay run",
      HOURS_IN_SALARY: "The salary pays these {hours} hours. Extra hours are paid only as overtime",
      SALARY_NOT_ADDED:
        "The salary isn't added. If it is due on this payday, tick this person in the pay run",
      HOURS_OR_MONEY_SUM:
        "“{header}” is the sum of the days, so they are paid twice. Choose “Don't import” for it",
      HOURS_OR_MONEY_EXTRA:
        "The hours of “{header}” are paid at the usual rate. If there is extra pay for them, enter it in the pay run",
      HOURS_OR_MONEY_TIME:
        "The hours of “{header}” are paid as those of the whole work period. If they aren't, enter the right hours in the pay run",
      PAY_DIFFERS:
        "“{header}” is {file} in the file, but the hours come to {pay}, and that is paid. Check the hourly rate, or enter what is missing in the pay run",
      PAY_DIFFERS_PAID: "The file's “{header}” of {file} is paid, not the record's {pay}",
      PAY_DIFFERS_RISE:
        "“{header}” is {file} in the file, but {pay} by the employee's record. To pay the new one, tick “Pay the file's rates”",
      PAY_DIFFERS_SALARY:
        "“{header}” is {file} in the file, but {pay} by the employee's record. If the file is right, type the pay in the pay run. If it stays so, change the record",
      OTHER_PAY: "{file} in the file, {record} by the record",
      OTHER_PAY_ADVICE:
        "The file has another salary or hourly rate, but the record's is paid. If the file is right, type the pay in the pay run. If it stays so, change the record",
      PAY_LEFT_OUT: "“{kind}” of {amount}",
      PAY_LEFT_OUT_HOURS: "“{kind}” of {hours} hours",
      PAY_LEFT_OUT_ADVICE:
        "The file has pay that isn't paid from it. If it is due, enter it for the employee",
      KIND_UNCLEAR:
        "The hours of “{header}” are paid as normal ones. If that is wrong, choose their kind in the file's columns",
      SICK_NO_ABSENCE: "Sick on {days}, but no absence is recorded",
      SICK_NO_ABSENCE_PAID:
        "Sick on {days}, but {hours} hours of that time are paid as work. If they weren't worked, add the absence: then they are left out",
      SICK_NO_ABSENCE_PAID_REVIEW:
        "Sick on {days}, but {hours} hours of that time are paid as work. If they weren't worked, lower the hours and record the absence",
      SICK_NO_DATES: "Sick, but the dates aren't imported. For sick pay, add the absence",
      SICK_NO_DATES_REVIEW:
        "Sick, but the dates aren't imported. For sick pay, choose “Add pay item”, then “Sick pay (SSP)”",
      ROLLED_UP_HOLIDAY: "Rolled-up holiday pay of {statRolledUpHoliday}% is added",
      HOLIDAY_ROLLED_UP: "Has holiday hours, although holiday pay is rolled up",
      HOURS_BAND_HINT: "The record has no hours band; {hours} hours a week would be band {band}",
      HOLIDAY_RATE: "The 52-week rate is based on {weeksUsed} of 52 weeks",
      HOLIDAY_RATE_CHECK: "Holiday would be paid at {used}, below the 52-week rate of {rate}",
      HOLIDAY_RATE_PAID: "Holiday is paid at the 52-week rate of {rate}",
      BELOW_NMW:
        "The pay for all these hours is {short} too low: the minimum wage is {rate} an hour",
      BELOW_NMW_FILE_RATES:
        "At the file's rates, the pay for all these hours is {short} too low: the minimum wage is {rate} an hour",
      BELOW_NMW_SALARIED:
        "For all these hours the salary is {short} too low: the minimum wage is {rate} an hour",
      NMW_RATES_MISSING: "The minimum wage wasn't checked: there are no rates for this period",
      NMW_NOT_CHECKED: "The minimum wage wasn't checked: {reason}",
      DOB_MISSING: "No date of birth, so the highest minimum wage was used",
      EMPLOYEE_CHANGED: "The record changed after the preview. Import the hours again",
      EMPLOYEE_NOT_FOUND: "The employee no longer exists",
      NOT_APPLICABLE: "The hours have errors",
      NO_HOURS: "There is nothing to pay",
      NOT_TICKED: "To pay them now, tick them in the list of employees",
      NOT_SELECTABLE: "Isn't among the people whom this company can pay",
      NOT_SELECTABLE_WHY: "Can't be added to the pay run: {why}",
    },
    errors: {
      generic: "That didn't work. Please try again.",
      TIMESHEET_TOO_LARGE: "The file is larger than 30 MB.",
      TIMESHEET_TOO_MANY_FILES:
        "Too many files were sent in a short time. You can go on from {time}.",
      TIMESHEET_TYPE: "Choose a CSV, XLSX or JSON file.",
      TIMESHEET_ENCRYPTED: "The workbook has a password. Save a copy without one.",
      TIMESHEET_LIMIT: "The file has too many rows or columns. Split it into smaller files.",
      TIMESHEET_PARSE: "The file can't be read.",
      TIMESHEET_PARSE_TIMEOUT: "The file took too long to read. Try a smaller one.",
      TIMESHEET_EMPTY: "The file has no rows.",
      TIMESHEET_NO_FILE: "Choose a file.",
      TIMESHEET_UPLOAD_INVALID: "The upload didn't arrive whole. Try again.",
      TIMESHEET_PAYDATE_INVALID: "The payment date isn't valid.",
      TIMESHEET_FREQ_INVALID: "Hours can't be imported for this pay frequency.",
      TIMESHEET_PERIOD_INVALID: "Enter a work period that ends after it starts.",
      TIMESHEET_PERIOD_LENGTH:
        "The work period must be exactly one pay period long. For monthly pay that is a whole month, such as the 26th to the 25th.",
      TIMESHEET_MAPPING_INVALID: "The columns aren't mapped completely.",
      TIMESHEET_MAPPING_NAME: "Enter a name of up to 60 characters.",
      TIMESHEET_MAPPING_NAME_TAKEN: "Another mapping has this name.",
      TIMESHEET_MAPPING_NOT_FOUND: "This mapping no longer exists.",
      TIMESHEET_IMPORT_NOT_FOUND: "This import no longer exists. Upload the file again.",
      TIMESHEET_IMPORT_STATE: "This import was already used or replaced. Upload the file again.",
    },
    settings: {
      title: "Saved timesheet mappings",
      description: "A file with the same headers is imported with its saved mapping.",
      none: "No mapping has been saved yet",
      name: "Name",
      lastUsed: "Last used",
      rename: "Rename",
    },
    history: {
      title: "Pay of the previous 52 weeks",
      description:
        "Holiday pay is based on the last 52 paid weeks. If other software paid some of them, import those weeks once.",
      template: "Download the template",
      label: "File of weekly pay",
      types: "Weekly pay as CSV, up to 2 MB",
      counts: "Weeks: {weeks} · employees: {employees}",
      hasErrors: "Rows with a problem: {n}. Correct the file and choose it again.",
      line: "Line {line}",
      save: "Save the weeks ({n})",
      saved: "Saved. Weeks: {weeks} · employees: {employees}",
      errors: {
        generic: "The file couldn't be checked or saved. Please try again.",
        HOLIDAY_HISTORY_TOO_LARGE: "The file is larger than 2 MB.",
        HOLIDAY_HISTORY_EMPTY: "The file has no weeks.",
        HOLIDAY_HISTORY_TOO_MANY_ROWS: "The file has more than 60,000 rows.",
        HOLIDAY_HISTORY_PARSE: "The file can't be read as CSV.",
        HOLIDAY_HISTORY_COLUMNS:
          "The file needs the columns Payroll ID or NINO, Week starting, Hours and Pay.",
        HOLIDAY_HISTORY_INVALID: "Some rows have problems, so nothing was saved.",
      },
      rowErrors: {
        HOLIDAY_HISTORY_ID_AMBIGUOUS: "two employees have this payroll ID",
        HOLIDAY_HISTORY_NINO_AMBIGUOUS: "two employees have this NI number",
        HOLIDAY_HISTORY_ID_NINO: "the payroll ID and the NI number belong to different people",
        HOLIDAY_HISTORY_NO_EMPLOYEE: "no employee has this payroll ID or NI number",
        HOLIDAY_HISTORY_NO_KEY: "a payroll ID or an NI number is needed",
        HOLIDAY_HISTORY_DATE: "the week's first day isn't a date",
        HOLIDAY_HISTORY_NOT_SUNDAY: "the week must start on a Sunday",
        HOLIDAY_HISTORY_DATE_RANGE: "the week must be in the past, and at most 106 weeks ago",
        HOLIDAY_HISTORY_NUMBER: "hours and pay must be numbers with at most two decimals",
        HOLIDAY_HISTORY_NO_HOURS: "there is pay, but there are no hours",
        HOLIDAY_HISTORY_EXCLUDED: "Excluded must be empty, “sick” or “statutory”",
        HOLIDAY_HISTORY_DUPLICATE: "this employee's week is in the file twice",
      },
    },
  },
} as const;
