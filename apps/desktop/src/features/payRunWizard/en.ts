export const en = {
  createPayrollPage: {
    title: "New pay run",
    back: "Payroll",
    stepsLabel: "Steps of the pay run",
    steps: {
      employees: "Employees",
      details: "Payments",
      review: "Review and send",
    },
    send: "Send to HMRC",
    openRow: "Show or hide this payment's details",
    ratesMissing:
      "The rates for the tax year {year} aren't available. Check the payment date. If it is right, contact support: nobody can be paid in that year until they are.",
    filter: {
      allFrequencies: "All frequencies",
      withNotes: "With notes only",
    },
    period: {
      weeks: "Weeks {from}–{to}",
      months: "Months {from}–{to}",
      freq: {
        M3: "quarterly",
        M6: "half-yearly",
        MA: "annual",
      },
    },
    table: {
      choose: "Choose",
      employee: "Employee",
      payments: "Payments",
      frequency: "Frequency",
      taxCode: "Tax code",
      ni: "NI letter",
      periodPay: "Period pay",
      notes: "Notes",
      moreNotes: "One more note",
      none: "No employee matches these filters",
      noRate: "No hourly rate set",
      noHours: "No usual hours set",
      hourlyAt: "{hours} h at {rate}",
      salaried: "Salary",
      salariedAnd: "Salary + {amount}",
      noSalary: "No salary set",
      gross: "Gross",
      tax: "Tax",
      niAmount: "NI",
      pension: "Pension",
      loans: "Loans",
      adjustments: "Adjustments",
      net: "Net",
      total: "Total",
      incomplete: {
        one: "Incomplete: {count} payment has no figures",
        other: "Incomplete: {count} payments have no figures",
      },
    },
    kpi: {
      employees: "Employees",
      gross: "Gross pay",
      tax: "Income tax",
      ni: "Employee NI",
      employerNi: "Employer NI",
      pension: "Employee pension",
      net: "Net pay",
      hmrc: "PAYE and NI",
      hmrcNote: "“HMRC payments” on the company's page shows what to pay HMRC.",
      class1A: "PAYE and NI include {class1A} of Class 1A NI on benefits.",
      arrearsTax: "The tax on arrears of {year} is due with month 12, by {due}.",
      arrearsTaxLate: "The tax on arrears of {year} is added to month 12, which was due by {due}.",
    },
    submission: {
      title: "Submission",
      period: "Tax period",
      fps: "FPS",
      late: "Late reporting",
      onTime: "On time",
      lateNoReason: "Late, with no reason given",
      sameReason: "Everybody: {reason}",
    },
  },
  createPayrollModal: {
    title: "Quick pay run",
    paymentDate: "Payment date",
    paymentDateOutside: "Enter a date from {start} to {end}",
    paymentDateHint:
      "The payday, also if the money comes earlier, because of a weekend or bank holiday, or later, because the payday was missed. It decides the tax period, and HMRC must have the FPS on or before it.",
    closedBanks: "No bank pays on that day, so pay people by {payBy}.",
    earlyPayday:
      "Paying early for Christmas, a weekend or a bank holiday? HMRC wants the usual date.",
    missedPayday:
      "No pay run was made for {date}. With this date, the pay of {next} has to be an extra payment.",
    skippedPayday:
      "The payday of {date} comes first. Once this pay run exists, nobody in it can be paid for that day.",
    latePayday: "If this payday was missed, keep its date, even if people get the money only now.",
    unpaidPayday: "Is nobody owed pay for this payday? Then go on to the next one.",
    usePayday: "Use {date}",
    lateReasonDialog: {
      hint: "The payment date has passed, so HMRC gets this FPS late. Choose a reason only if it is true. Without one, HMRC may charge a penalty.",
    },
    payFrequencyMissing: "No pay frequency",
    payFrequencyMissingWhy: "Choose a pay frequency on the employee's record first.",
    error: {
      loadingEmployees: "The employees couldn't be loaded",
      noEmployees: "This company has no employees to pay",
      noEmployeesWhy: "Add them on the Employees page, then start the pay run again.",
      goToEmployees: "Go to Employees",
    },
    preselect: {
      cannot: "{name} can't have an ordinary payment on {date}. The note below says why.",
      notFound: "This employee isn't among the people this company can pay.",
    },
    employeeSearch: {
      placeholder: "Search by name",
      selected: "{count} of {total} selected",
      selectAll: "Select all",
      deselectAll: "Deselect all",
      runLimit: "One pay run takes at most {max} employees. Pay the others in a second run.",
    },
    employeeSelection: {
      nobody:
        "Nobody can have an ordinary payment on {date}: the notes say why. To pay the next period, choose a later payment date.",
      payAgain: "To pay people again in this one, choose Extra payment.",
      pageSize: "Employees on a page",
      perPage: "{n} a page",
    },
    p11: {
      taxCodeMissing: "No tax code",
      taxCodeMissingWhy: "Enter a valid tax code on the employee's record first.",
      niLetterNotAllowed: "NI letter {letter} not allowed",
      niLetterNotAllowedWhy:
        "Letter {letter} is only for women born on or before 5 April 1961. Correct it on the employee's record.",
    },
    p51: {
      openRun: "Linked payroll not accepted yet",
      openRunWhy: "{reason}",
      other: "NI can't be aggregated",
      otherWhy: "{reason}",
      badge: "NI aggregated",
      badgeWhy:
        "NI is calculated together with this person's other pay, here or at associated companies.",
      refundDue: "NI refund due: employee {ee}, employer {er}",
      refundDueWhy:
        "A linked payment couldn't carry the whole refund. An extra payment of £0.00, dated from {from} to {to}, refunds the rest. Pay it before the next salary: afterwards it isn't possible.",
      refundDueLate: "As the late-reporting reason, choose “{reason}”.",
      elsewhere: "Also employed elsewhere",
      elsewhereWhy:
        "This NI number is also used at another company. If the companies are associated, NI may have to be aggregated.",
      elsewhereWhyNamed:
        "This NI number is also used at {companies}. If the companies are associated, NI may have to be aggregated.",
    },
    pal: {
      badge: "Left on {date}",
      badgeWhy:
        "The final payment was on {final}. From the next pay period on, anything more is a payment after leaving.",
      badgeWhyCasual:
        "The final payment was on {final}. From the next payday on, anything more is a payment after leaving.",
      badgeNotSent: "Left on {date}; final FPS not accepted",
      badgeNotSentWhy:
        "HMRC must accept the final payment of {final} before a payment after leaving can be made.",
      type: "Kind of payment after leaving",
      irregular: "Irregular payment",
      irregularWhy:
        "Accrued holiday pay, an unexpected bonus or back pay. NI uses a one-week earnings period.",
      regular: "Regular payment",
      regularWhy:
        "Final salary or wages, an expected bonus, or leave pay that goes on. NI uses the usual earnings period.",
    },
    extra: {
      offer: "Extra payment",
      why: {
        none: "An extra payment isn't possible.",
        laterPayroll: "No extra payment: there is a later payment in this tax year.",
        beforeEarlier: "No extra payment: it can't be dated before the period's first payment.",
        notNeeded: "Nothing was paid in this period yet. Make an ordinary payment instead.",
        openRun: "No extra payment until HMRC has accepted the period's earlier payments.",
        freqChanged: "No extra payment: the period was paid at another frequency.",
        changeBack:
          "No extra payment: the period was paid at another frequency. To pay now, change the frequency back, pay, and change it again.",
        wasOneOff:
          "No extra payment: the period was paid at another frequency. To pay now, change the frequency to “Irregular”, pay, and change it again.",
        multiPeriod: "No extra payment: the earlier payment covered several periods.",
        noBasis: "No extra payment: the earlier payment kept no figures to add to.",
        statutory:
          "No extra payment: there is statutory leave in this period. Pay it in the next one.",
        director: "No extra payment for a director. Pay it in the next period.",
        basisChanged: "No extra payment: the tax basis changed after the earlier payment.",
        letters: "No extra payment: the period's payments would have different NI letters.",
        linkedLetter:
          "No extra payment: the earlier one has another NI letter, so NI can't be aggregated. The account owner can choose “Not practicable” on the employee's profile and, once HMRC has accepted the extra payment, “Add together again”.",
      },
    },
    coverage: {
      title: "Periods that this payment covers",
      single: "This period only: {label}",
      withMissed: {
        one: "Also the missed period ({range}): {total} in all",
        other: "Also the {count} missed periods ({range}): {total} in all",
      },
      splitNote: "The salary is for {total} periods, and NI is calculated for each.",
      splitNoteHourly: "Enter the hours of all {total} periods. NI is calculated for each.",
      singleOnlyShort: {
        one: "{count} missed period can't be included",
        other: "{count} missed periods can't be included",
      },
      why: {
        rejected:
          "HMRC rejected the pay run of {range}. Choose “Check again” for it on the Payroll page instead of paying the period again.",
        tooMany:
          "Too many periods were missed ({range}) for one payment. Pay them with their own dates.",
        extraWeek:
          "A payment in week 53, 54 or 56 covers its own period only. Pay {range} separately.",
        director: "A director's payment covers one period only. Pay {range} separately.",
        statutory: "A payment with statutory pay covers one period only. Pay {range} separately.",
        pensionPayee: "A pension payment covers one period only. Pay {range} separately.",
        between:
          "The pay of {next} is still to come. To pay {range} now, use {payday} as the payment date.",
      },
      priorYearShort: {
        one: "{count} period of last tax year wasn't paid",
        other: "{count} periods of last tax year weren't paid",
      },
      priorYearWhy:
        "This payment doesn't cover them. Pay anything that is owed as arrears of the closed year.",
    },
    irregular: {
      coveredLabel: "Days that this payment covers",
      coveredWhy: "NI thresholds follow the length of the period that an irregular payment is for.",
      employmentLabel: "Dates of the one-off job",
      employmentWhy: "NI thresholds follow the length of the employment.",
      from: "From",
      to: "To",
      defaultWeek: "Earnings period: one week, because no dates are known",
      period: {
        weeks: "Earnings period in weeks: {n} ({days} days)",
        months: "Earnings period in months: {n} ({days} days)",
        days: "Earnings period: {days} days",
      },
      problem: {
        BAD_DATE: "Enter real dates.",
        END_BEFORE_START: "The end is before the start.",
        TOO_LONG: "The period is too long.",
        IO_ENDS_AFTER_PAYDAY: "The job must end on or before the payment date.",
      },
    },
    finalPayment: {
      label: "This is the final payment before leaving on {date}",
      why: "The FPS of the final payment tells HMRC the leaving date, {date}.",
      tooFar: "{date} is more than 30 days away, so HMRC doesn't accept it yet.",
      deferred: "{date} is in the next tax year, so it goes on a later submission.",
    },
    arrears: {
      add: "Add arrears of the closed tax year {year}",
      title: "Arrears of the closed tax year {year}",
      why: "Pay that was due last tax year. It is taxed with that year's code and figures, and a correction for that year follows this run to HMRC by itself.",
      remove: "Remove arrears",
      amount: "Amount of the arrears",
      hint: "Enter the gross amount.",
      p60: "If the employee has a P60 for {year}: once HMRC has accepted this, give them the new one, marked “replacement”, or a letter with the change.",
      result: "Tax of {tax}, at the {year} rates with code {code}",
      err: {
        ARREARS_BAD_AMOUNT: "Enter an amount above £0 and up to £1,000,000.",
        ARREARS_COMBINATION: "Arrears can only go with an ordinary payment for one period.",
        ARREARS_YEAR_OPEN: "HMRC hasn't accepted every payroll of last tax year yet.",
        ARREARS_NO_CODE: "Last tax year's final payroll has no tax code.",
        ARREARS_NO_YEAR: "This employee has no payroll in last tax year.",
        ARREARS_NO_CONFIG: "Last tax year's rates aren't available.",
      },
    },
    adjustments: {
      title: "Adjustments",
      nonTaxOrNIC: "Payments free of tax and NI",
      nonTaxOrNICHint:
        "Added to the net pay, such as mileage or repaid expenses. Tips that you share out are taxed: enter them under Bonus.",
      fromNetPay: "Deductions from net pay",
      fromNetPayHint:
        "Taken after tax, NI and loans, such as a court order (attachment of earnings), union fees or a repaid advance.",
      payrollGiving: "Payroll giving",
      payrollGivingHint:
        "A gift to charity through an approved payroll giving agency. It is taken before tax, but NI is still due on it. Enter any other gift as a deduction from net pay.",
      onStrike: "On strike",
      onStrikeHint: "Tells HMRC that the pay was reduced by a trade dispute.",
      label: "Description",
      amount: "Amount",
      add: "Add a line",
      remove: "Remove the line",
      err: {
        ADJ_LABEL_REQUIRED: "Give every line a description.",
        ADJ_AMOUNT_INVALID: "Give every line an amount above £0.",
        ADJ_TOO_MANY: "There can be at most 10 lines of each kind.",
        ADJ_NET_NEGATIVE: "The deductions would make the net pay negative.",
        PAYROLL_GIVING_EXCEEDS_PAY: "Payroll giving can't be more than the taxable pay.",
      },
    },
    hoursByWeek: {
      title: "Hours by week",
      spread:
        "Spread over the days at work, for the holiday rate. Enter 0 for a week without work.",
      changed: "Changed by you",
      respread: "Spread again",
      odd: "{h} hours in {week} is a lot for that week's working days.",
      mismatch:
        "The weeks add up to {sum} hours, but the payment is for {hours}. Change a week, or spread the hours again.",
    },
    holiday: {
      title: "Holiday",
      change: "Change the holiday",
      apply: "Add to the payment",
      remove: "Remove holiday",
      mode: "Enter the holiday by",
      modes: {
        dates: "Dates",
        days: "Days",
        hours: "Hours",
      },
      from: "First day",
      to: "Last day",
      dayHours: "Hours in a working day",
      weekdays: "Days normally worked",
      uncounted: "{day} isn't ticked, so it doesn't count. If it is a normal working day, tick it.",
      weekdaysHint: "Sick pay and the pay for part of a month count the same days.",
      shortDay:
        "A working day has {average} hours by the last paid weeks, and {usual} by the record. If every week has the record's hours now, use those.",
      useDay: "Use {hours} hours",
      tooMany: "With this holiday, {taken} of {all} days are taken.",
      period: "This payment is for {range}. Days after that are planned for later pay runs.",
      earlier: {
        one: "{count} day before this pay period isn't included. If no earlier payment has paid it, enter the whole holiday by days.",
        other:
          "{count} days before this pay period aren't included. If no earlier payment has paid them, enter the whole holiday by days.",
      },
      sickDays: {
        one: "{count} sick day isn't counted. If the employee asked for holiday on that day, enter the holiday by days.",
        other:
          "{count} sick days aren't counted. If the employee asked for holiday on those days, enter the holiday by days.",
      },
      leftOut: "A payment has one holiday. With these dates, this one isn't paid: {holiday}.",
      payBoth: "Pay both: {length}",
      losesPlan:
        "Without dates, no days after {end} are planned. Add them in the next pay run yourself.",
      regularExtras:
        "Overtime and commission aren't in this. If they are regular, the law wants them in the first four weeks of holiday a year: tick “Holiday pay includes regular extras” on the record.",
      missing: {
        kind: "Choose whether this holiday was taken.",
        weekdays: "Tick the days normally worked.",
        dates:
          "Enter dates in {range} with at least one of the days normally worked. If this payment is for other days, enter the holiday by days.",
        sick: "The employee is off sick on these days.",
        days: "Enter the number of days.",
        hours: "Enter the number of hours.",
        dayHours: "Enter the hours of a normal working day.",
        salary: "The record has no salary. Enter the amount with “{add}”, “{item}”.",
      },
      leaveYear: "Holiday year",
      taken: "Taken so far",
      takenOf: "{taken} of {all} days",
      avgWeek: "Hours in an average week",
      inThisPayment: "In this payment",
      later: "Planned for later pay runs",
      withoutExtras: "Paid without commission and overtime",
      salaryShare: "Share of the salary",
      amount: "Holiday pay to add",
      newAmount: "Holiday pay, in place of {before}",
      rate: {
        plain: "Hourly rate",
        nmw: "Hourly rate, raised to the minimum wage",
        record: "Hourly rate, raised to the employee's own",
      },
      dayCount: {
        one: "{count} day",
        other: "{count} days",
      },
      hourCount: {
        one: "{count} hour",
        other: "{count} hours",
      },
      methods: {
        weekly52: "Paid at the average hourly rate of the last 52 paid weeks.",
        monthly52: "Paid at the average hourly rate of the last 52 paid weeks.",
        recordRate: "Paid at the employee's own rate, until there are paid weeks to average.",
        salaryContinues: "The salary continues, so nothing is added.",
        fixedAddOn: "The salary continues, and average commission and overtime are added.",
        rolledUp: "Holiday pay is rolled up into every payment, so nothing is added.",
        manual: "It wasn't taken, so it is paid on top of the salary.",
      },
      kind: {
        title: "Was this holiday taken?",
        taken: "Yes",
        owed: "No, it is owed on leaving",
        owedWhy:
          "It is paid on top of the salary. Leave out days that were taken, but never entered here.",
      },
      plannedCardOne: "Planned holiday on {range}: 1 day",
      plannedCard: "Planned holiday, {range}: {n} days",
      plannedCardLater: "{n} more in later periods",
      notAdded:
        "A holiday is planned for {range}, but this payment doesn't have it. Add it, so that its days count as taken. If it isn't taken, remove it on the employee's profile.",
      plannedCardAdd: "Add this holiday",
      hoursOver:
        "{worked} hours worked and {hol} of holiday make {total}, more than the usual {normal}. Lower the hours worked to {target}, unless more were worked.",
      owedHoursOver:
        "{worked} hours worked and {hol} of holiday. If the holiday is owed on leaving, keep the hours. If it was taken in the time that this payment is for, lower them to {target}.",
      sickHoursOver:
        "If this payment is for {days}, change the hours from {worked} to {target}: the sick days get sick pay. If it is for other days, enter the hours worked on those days.",
      earlierSickHoursOver:
        "SSP for {days} is paid now. If hours are paid for those days too, here or in an earlier payment, change the hours from {worked} to {target}.",
      sickHolidayHoursOver:
        "The sick days and the holiday are paid separately. If hours are paid for those days too, change the hours from {worked} to {target}.",
      hoursRestore:
        "The hours worked were reduced from {before} to {worked} for days off. With the days as they are now, they would be {target}.",
      reduceTo: "Reduce to {h} hours",
      setWorkedTo: "Set to {h} hours",
      keepHours: "Keep the hours",
    },
    statMenu: {
      ssp: "Sick pay (SSP)",
      sspHint: "Record or change sickness absences",
      smp: "Maternity pay (SMP)",
      smpHint: "Record or change maternity leave",
      offPayroll: "Off-payroll workers get no statutory pay.",
      otherActiveNamed: "{what} runs from {from} to {to}.",
      types: {
        statutorySickPay: "Statutory Sick Pay",
        statutoryMaternityPay: "Statutory Maternity Pay",
        statutoryAdoptionPay: "Statutory Adoption Pay",
        statutoryPaternityPay: "Statutory Paternity Pay",
        sharedParentalPay: "Shared Parental Pay",
        statutoryParentalBereavementPay: "Statutory Parental Bereavement Pay",
        statutoryNeonatalCarePay: "Statutory Neonatal Care Pay",
      },
    },
    topUp: {
      title: "Company top-up in this payment",
      sspNote: "Company sick pay on top of SSP. It is taxed like other pay.",
      smpNote: "Company maternity pay on top of SMP. It is taxed like other pay.",
      sspNone: "This payment has no SSP yet. A suggestion appears here once the absence is saved.",
      smpNone: "This payment has no SMP yet. A suggestion appears here once the leave is saved.",
      aweMissing:
        "SSP is {paid} so far, but average weekly earnings are missing, so no top-up can be suggested.",
      smpEarlier:
        "The SMP of {paid} includes days of an earlier period, so no top-up can be suggested.",
      noBase:
        "Statutory pay is {paid}. Nothing was taken off the basic pay, so enter any top-up yourself.",
      sspSum: "Sick days take off {base} and SSP pays {paid}. {full} makes up the full pay.",
      smpSum: "The leave takes off {base} and SMP pays {paid}. {full} makes up the full pay.",
      full: "Top up to full pay",
      use: "Use this amount",
      done: "The top-up is now {amount}.",
    },
    submit: {
      confirm: {
        title: "Send this pay run to HMRC?",
        text: "The run is saved and its FPS is sent. It can't be changed while HMRC has it.",
        send: "Save and send",
      },
      saveOnly: {
        confirm: {
          title: "Save this pay run?",
          text: "It can be sent from the Payroll page once the company's references are entered.",
        },
        loading: { title: "Saving…" },
      },
      changed: {
        title: "Check these payments again",
        text: "Their records have changed since you opened this pay run. The figures are up to date now. Nothing was sent.",
        net: "Net pay {before}, now {now}",
        sameNet: "Same net pay: see the review",
        refused: "Can't be paid: see the review",
      },
      loading: {
        title: "Saving and sending…",
      },
      success: {
        title: "The pay run is on its way to HMRC",
        text: "HMRC's answer will appear on the Payroll page.",
      },
      draft: {
        title: "Saved, but not sent",
        text: "The FPS didn't pass the checks. Correct the data, then send the run from the Payroll page.",
      },
      sendFailed: {
        title: "Saved, but not sent",
        text: "The run is ready, and can also be sent from the Payroll page.",
        message: "The FPS couldn't be handed over for sending",
      },
      sendUnknown: {
        title: "Saved, and maybe sent",
        text: "No answer came, so the run may be on its way to HMRC. Try again: it is sent only once.",
      },
      error: {
        title: "The pay run wasn't sent",
        otherFigures: "The server still works out other figures: update the program.",
        nothingSaved: "Nothing was saved, and what you entered is still there.",
        runExists: "Another pay run is in the way. You will find it on the Payroll page.",
        uncertain:
          "No answer, so the run may have been saved. Look at the Payroll page before you send it again.",
      },
      lateNoReason:
        "The payment date has passed, and not every payment has a late-reporting reason. Choose one only if it is true. Without one, HMRC may charge a penalty.",
      toPayroll: "Go to Payroll",
      backToRun: "Back to the pay run",
    },
  },
  blocked: {
    rejected: "HMRC rejected the payment of {date}",
    rejectedWhy:
      "First choose “Check again” for the rejected pay run on the Payroll page, even if its error isn't corrected yet. Discard it if nobody was paid.",
    partlyReplacedWhy:
      "Some people in the rejected pay run have been paid again, so it can't be sent. Make it again for the others on the Payroll page: what was entered is kept.",
    overtakenWhy:
      "HMRC has a later payment, so the rejected pay run can't be sent any more. If no other pay run has made up for it, add its gross pay here as a bonus, and take off from net pay what was already paid. After that, discard it on the Payroll page.",
    opening: "Paid by previous software to {date}",
    openingWhy:
      "The previous payroll software paid this employee up to this date (the brought-forward year-to-date runs to it). Choose a later payment date.",
    firstPeriod: "New frequency starts {date}",
    firstPeriodWhy:
      "After the pay-frequency change, the first payroll at the new frequency is the period starting on this date.",
    laterPayroll: "Has a later payroll ({date})",
    laterPayrollWhy:
      "Year-to-date figures run in date order: a payment date before an existing payroll of this tax year is not allowed.",
    laterThanKeptWhy:
      "If HMRC doesn't have the later pay run yet, choose “Make again” for it on the Payroll page, close it, and then choose “Go on” for this one. Otherwise add this gross pay to the next pay run as a bonus, take off from net pay what was already paid, and then delete what was kept of this run on the Payroll page.",
    kept: "Entries kept for {date}",
    keptWhy:
      "On the Payroll page, choose “Go on” for the pay run that hasn't been made again yet: what was entered is kept. If nobody needs that any more, delete it there.",
    paid: "Already paid this period (sent to HMRC)",
    paidWhy:
      "This employee has already been paid for this pay period and it was accepted by HMRC. A second normal payroll in the same period is not allowed.",
    atHmrc: "Payroll of this period sent, waiting for HMRC",
    atHmrcWhy:
      "This employee's payroll for this pay period was sent, and HMRC hasn't answered yet. The Payroll page shows the answer when it comes.",
    unsent: "Already has an unsent payroll this period",
    unsentWhy:
      "This employee already has an unsent payroll for this pay period. Send it on the Payroll page. To change it, choose “Make again” there: what you entered is kept.",
  },
  fields: {
    salary: "Salary",
    workingHours: "Hours",
    hourlyPrice: "Hourly rate",
    bonus: "Bonus",
    overtimePay: "Overtime",
    overtimeHours: "Overtime hours",
    commission: "Commission",
    holidayPay: "Holiday pay",
    sickPay: "Company sick pay",
    maternity: "Maternity top-up",
  },
  details: {
    keys: "Enter or ↓ next employee · Alt+Enter details · Ctrl+Enter next step",
    basic: "Salary, or hours × rate",
    hoursShort: "hours",
    overtimeHours: "Overtime hours, for the payslip",
    overtimeHour: "One hour of overtime ({rate}) is {pounds}.",
    salaryType: "Pay basis",
    fixed: "Salary",
    hourly: "Hourly",
    addField: "Add pay item",
    statutory: "Statutory pay",
    addEmployee: "Add an employee",
    removeRow: "Remove {name} from the run",
    removeTyped: "Remove {names} from the run?",
    removeTypedText: "What you typed will be lost.",
    removeField: "Remove {field}",
    removeFieldText: "{amount} will be taken out of this payment.",
    editPayment: "Change this payment",
    editDirector: "Director settings",
  },
  rejectedRuns: {
    title: "HMRC rejected a pay run, so its people count as unpaid",
    of: "Paid on {date}",
  },
  warnings: {
    title: {
      one: "Check {count} payment before you send",
      other: "Check {count} payments before you send",
    },
    others: "and {count} more",
    everybody: "Everybody",
    marked: "To check: see above the table",
    removeTooSoon: {
      one: "Remove the {count} person whose payday is later",
      other: "Remove the {count} people whose payday is later",
    },
    netBefore:
      "The net pay was {before} before this pay run was made again, {difference}. If that was paid, put back what has changed, or settle the difference in the next pay run.",
    moreThanNow: "{amount} more than now",
    lessThanNow: "{amount} less than now",
    netBeforeOfMany:
      "The net pay was another before this pay run was made again. If that was paid, put back what has changed, or settle the differences in the next pay run.",
    netToTakeOff:
      "The net pay of {date} was {amount} more before its pay run was made again. If that was paid, and isn't settled yet, take it off this net pay.",
    netToTakeOffOfMany:
      "The net pay of {date} was more before its pay run was made again. If that was paid, and isn't settled yet, take off the difference.",
    netToAdd:
      "The net pay of {date} was {amount} less before its pay run was made again. If only that was paid, and the rest isn't settled yet, add it to this net pay.",
    netToAddOfMany:
      "The net pay of {date} was less before its pay run was made again. If only that was paid, and the rest isn't settled yet, add the difference.",
    netPayOf: "Net pay of {date}",
    tooSoon: "Last paid on {date}: check the payment date, or remove this row.",
    rejectedThisPeriod:
      "HMRC rejected this period's payment of {date}, and this one replaces it. If the money was paid, use that payment date or remove this row.",
    rejectedPayday:
      "This payment replaces one that HMRC rejected. Its net pay was {before}, {difference}. If anything was entered there, enter it again, or choose “Make again” for the rejected pay run on the Payroll page, which keeps it.",
    rejectedPaydayOfMany:
      "These payments replace ones that HMRC rejected, with another net pay. If anything was entered there, enter it again, or choose “Make again” for the rejected pay run on the Payroll page, which keeps it.",
    missed:
      "No payment in {range}. If pay is owed for that time, add it here or make its pay run first.",
    missedBetween:
      "No payment in {range}. If pay is owed for that time, use {date} as the payment date.",
    missedLastYear: {
      one: "{count} pay period of last tax year had no payment. If pay is owed for it, add it as arrears.",
      other:
        "{count} pay periods of last tax year had no payment. If pay is owed for them, add it as arrears.",
    },
    forSeveral:
      "The salary entered is for {count} pay periods together. By the record it would be {salary}: correct it if more is owed.",
    paidTwice:
      "This run pays the same person by another record too, and each needs a run of its own. Remove this row, and pay it after HMRC has accepted the other payment.",
    otherRecord: "NI is worked out without the pay of this person's other record in this company.",
    sameExtra:
      "{amount} ({name}) was already paid on {date}. If this is the same pay, take it off here.",
    paidSameDay: "{amount} was already paid on this date. If this is the same pay, remove the row.",
    irregularDays:
      "NI and pension are worked out for {days} days of work, from {from} to {to}. If this pays for fewer, open the payment and enter them.",
    irregularDaysOf: "{days} days, from {from} to {to}",
    irregularDaysOfMany:
      "NI and pension are worked out for these days of work. If a payment is for fewer, open it and enter them.",
    onlyPayment:
      "This pay period, until {date}, can't have a second payment. If more pay is due by then, add it here.",
    onlyFinalPayment:
      "No basic pay here, and this is the final payment. If basic pay is owed too, pay both together.",
    leftOpen:
      "Not all of the usual basic pay was paid in {range}. If some is still owed, add it here.",
    payAgain:
      "The payment of {date} had no basic pay, and this one has the usual pay again: check that it is due.",
    emptyExtra: "This extra payment has no amount. Enter it, or remove this row.",
    earlierPayUnknown:
      "No pay here since 6 April. If other software has paid them for this job, enter those figures now: after this pay run that isn't possible.",
    directorYear:
      "A director's NI is worked out on the whole year's pay, so it would be wrong without them.",
    directorSettled:
      "This payment settles the director's National Insurance for the tax year so far: {nic}. On this payment alone it would be {alone}.",
    directorSettledOf: "{nic}, on this payment alone {alone}",
    directorSettledOfMany:
      "These payments settle the directors' National Insurance for the tax year so far.",
    directorOpen:
      "The director's National Insurance for the year isn't settled: pay from 6 April until {date} isn't known.",
    directorOpenTick: "If there was none, tick so in the starter information.",
    earlierPayBasis:
      "If not, tick that they had no pay: otherwise tax is on {basis} until 5 April.",
    oddOpeningTax:
      "The opening figures have {tax} of tax for {pay} of taxable pay. By the tax code it would be {usual}.",
    oddOpeningNics: "{amount} of NICs in the opening figures doesn't fit the earnings beside it.",
    checkOpening: "Check them now: after this pay run they can't be changed.",
    checkOpeningOfMany:
      "Check these opening figures now: after this pay run they can't be changed.",
    noOpeningBenefits:
      "The opening figures have no “Payrolled benefits”, so benefits are taxed here for the earlier months too. If the previous software has taxed them, enter that sum first: after this pay run that isn't possible.",
    started: "Started on {date}: check how much is owed.",
    neverPaid: "Started on {date}, but never paid here: check the date.",
    startedOn: "Started on {date}",
    neverPaidMany: "Some people started long ago, but were never paid here: check the dates.",
    paidElsewhere:
      "If earlier payroll software has paid them, choose “Existing employee” in the starter information, and enter the payroll ID that they had there.",
    startsLater: "Starts on {date}, after this payday: remove this row, or enter what is owed.",
    left: "Last day {date}: check how much pay and holiday is still owed.",
    paidUpToLeaving:
      "Last day {date}, and the last basic pay was paid on {payday}. Set the salary or hours to 0 unless more is owed, and add any holiday that is.",
    paidForLaterDays:
      "If the payment of {payday} was also for days after {date}, take their pay off what is owed: see “Somebody is leaving” in the guide.",
    leftHoliday: "Last day {date}: add any holiday that is still owed.",
    leaves:
      "If no other payment follows, open this one, tick “{label}” and add any holiday that is still owed.",
    emptyAfterLeaving:
      "Left on {date}, so no usual pay was added. Enter what is still owed, or remove this row.",
    paidAgain: "Left on {date}. Set the salary or hours to 0 unless they are still owed.",
    wagesOwed: "If wages are still owed, open this payment and choose Regular payment.",
    newFrequency:
      "The last payment, on {date}, was at the old pay frequency. Check that no day is left out or paid twice.",
    newFrequencyDays: "By the dates, {days} may be left out.",
    recordPay:
      "This payment keeps the pay that was entered before. By the record it is {pay}: correct the payment if the record is right.",
    recordHolidayPay: "The record's pay has changed. Check the holiday pay of this payment.",
    newPay: "Usual pay: {before} before, {now} now.",
    enrolmentDue: "By law, most people with this pay must be in a pension.",
    newRate: "Hourly rate: {before} before, {now} now.",
    newPayOf: "{before} before, {now} now",
    newPayOfMany: "The usual pay has changed since the last payment.",
    newPension: {
      employeeRate: "Employee's pension: {before}% before, {now}% now.",
      employerRate: "Employer's pension: {before}% before, {now}% now.",
    },
    newLetter: "NI letter: {before} before, {now} now.",
    niNotDueNow: "National Insurance: due before, not due now.",
    niDueNow: "National Insurance: not due before, due now.",
    earlierNi:
      "The NI of earlier payments stays as it was. If it was wrong, see “Correct a mistake” in the guide.",
    newCode: "New tax code {now}, before {before}: the tax is {tax} instead of {taxBefore}.",
    earlierJobTax:
      "With {pay} of pay and {paidTax} of tax in an earlier job, the tax is {tax} instead of {usual}.",
    openingTax: "The previous software took {tax} more tax than is due on the pay of this job.",
    previousPay: {
      p45: "If HMRC's notice shows previous pay and tax, enter them first: choose “P45”, with the first day here as the leaving date.",
      existing:
        "If HMRC's notice shows previous pay and tax, enter them first, under “Existing employee”.",
      earlierJob: "If there was an earlier job this tax year, enter its pay and tax first.",
    },
    earlyCode: "New tax code {now}, before {before}: is its notice for {taxYear}?",
    endedDeductions:
      "The payment of {date} took off {amount} ({names}), and this one doesn't. Enter it again if it still applies.",
    allowance: "{name}: {paid}, not {entered}.",
    allowanceSpread:
      "Its total from {from} to {to}, less what was paid here, is spread over the paydays left.",
    allowancesSpread:
      "An allowance's total from {from} to {to}, less what was paid here, is spread over the paydays left.",
    allowanceElsewhere: "If earlier months were paid elsewhere, change its first day.",
    oneOffAgain: "{name}: {due}, not {entered}, because {before} was in an earlier payment.",
    pensionBenefits:
      "With a pension, company cars, vans and medical cover aren't taxed here. Ask HMRC how to report them.",
    medicalUnticked:
      "From 6 April 2027 medical cover goes through the payroll: tick “Include in the payroll”.",
    leaveOnTop:
      "{code} is added to the full pay. Unless both are owed, take the days of leave off the salary or hours, each day only once.",
    loweredBefore: "The payment of {date} was already {amount} lower.",
    sickOnLeave:
      "No {code} is due for a week with sick pay. Take that week off the leave, or correct the sickness if the employee was well.",
    payBesideLeave:
      "The basic pay is for {days}, without the leave. If this payment is for other days, correct it.",
    noPayBesideLeave:
      "There is no basic pay for {days}, because of the leave. If this payment is for other days, enter their pay.",
    weekdays:
      "The basic pay beside the leave counts Monday to Friday. For other working days, open the employee's profile, “Holiday”, “Days normally worked”.",
    orLateLeave: "If not, check what the payment of {payday} has paid for the leave.",
    lateLeave: {
      one: "{type} is due from {from}: check what the payment of {payday} has paid for the leave.",
      other:
        "{type} is due from {from}: check what the {count} payments from {first} to {payday} have paid for the leave.",
    },
    afterLeave: "If it was too much, take it off the salary now, and the rest after the leave.",
    notTakenOff: "If it was too much, take off the salary now what hasn't come off yet.",
    overpaidLeave:
      "The payment of {payday} has paid {amount} of {type} for {days}. By the record, these aren't days of {type} any more: take it off the basic pay, or correct the leave.",
    payForOtherDays: "Add the usual pay for {otherDays}.",
    payIfTakenOff: "If the usual pay for {otherDays} was taken off for the leave, add it.",
    leaveGoesOn:
      "{type} is paid from {from}, because the previous software last paid on {payday}. If it paid up to another day, enter that day in the leave under “Paid elsewhere up to”.",
    shortEarnings:
      "{type} is estimated from the first pay here. If the pay before it was different, work out the average weekly earnings on GOV.UK, and enter them in the leave.",
    leaveFromStart: "{type} is paid from {from}: {amount}.",
    leavePaidUpTo:
      "If the previous software has paid a part of it, enter the last day it paid in the leave under “Paid elsewhere up to”.",
    leavePaidToDate:
      "If the previous software has paid a part of it, enter that sum in the opening figures first: after this pay run that isn't possible.",
    leavePaidBefore:
      "The previous software has paid it up to {date}: enter the sum paid up to then in the opening figures first, because after this pay run that isn't possible.",
    leaveEnded:
      "{type} is paid until {date}. Lower the salary or hours if the employee isn't back after that.",
    leaveEndedEarly:
      "{type} is paid until {date}. If the employee isn't back after that, enter more weeks: up to {weeks} are due.",
    leaveEndedSickness:
      "{type} is paid until {date}, and the sickness before it counts until {lastSick}. If the employee is still ill, add a new absence.",
    noHours: "No hours were entered. Enter them, or 0 if there were none.",
    noRate: "No hourly rate was entered, so these hours pay nothing. Enter it.",
    tooManyHours:
      "{hours} hours would be more than 12 on every day, weekends included. Check them.",
    noSalary: "No salary was entered. Enter it, or 0 if none is due.",
    lowRate:
      "{rate} an hour is below the minimum wage of {minimum}, for pay periods that begin from {since}.",
    shortOvertime: {
      one: "{count} hour of overtime at {rate} comes to {due}, not {paid}.",
      other: "{count} hours of overtime at {rate} come to {due}, not {paid}.",
    },
    overtimeInPounds:
      "Overtime is entered in pounds, not in hours: {paid} wouldn't pay for one hour.",
    hoursBeforeLeaving:
      "These hours are up to {end}, and the last day is {last}. If the rest is paid later, cancel the leaver now, and mark them again just before that pay run.",
    notInFile: "No hours were taken from {file}, so the usual {hours} are paid. Check them.",
  },
  advice: {
    add: {
      salary: "Add {amount}",
      workingHours: { one: "Add {count} hour", other: "Add {count} hours" },
      netPay: "Add {amount} to the net pay",
    },
    takeOff: {
      salary: "Take {amount} off",
      workingHours: { one: "Take {count} hour off", other: "Take {count} hours off" },
      netPay: "Take {amount} off the net pay",
    },
    forAll: "Do this for all {count}",
    forEach: "{change} for each",
    settled: "No change needed",
    done: "Done",
    askAgain: "Ask again",
    outdated: "“{change}” was chosen here, and the reason for it has changed since. Take it back.",
    added: {
      salary: "{amount} added",
      workingHours: { one: "{count} hour added", other: "{count} hours added" },
    },
    takenOff: {
      salary: "{amount} taken off",
      workingHours: { one: "{count} hour taken off", other: "{count} hours taken off" },
    },
  },
  sickness: {
    assumed:
      "The sickness has no last day, so this payment assumes it until {date}. If it ended earlier, enter the last day.",
    waits: "Sickness from {date} on counts in the next payment.",
    waitsForSalary: "The sick days {days} count in the next payment that has enough salary.",
    recordedLate:
      "{amount} comes off this salary for the sick days {days}, which were recorded late. Agree it with the employee first.",
    lateHours: "SSP for {days} is paid now. If hours were paid for those days too, take them off.",
    keptHours:
      "Check whether the hours of the sick days {days} have all come off. If this payment or an earlier one is for those days, take off the rest.",
    byHand: "SSP of {ssp} for {days}.",
    byHandAdvice:
      "Settle these sick days by hand: take off the pay for them, and enter their SSP as company sick pay.",
    newWorkingDays:
      "No SSP is paid for {days}: the employee's working days have changed since. If those were working days, open the absence and enter its own qualifying days.",
    atMove:
      "If the previous software paid no SSP for {days}, take off any pay for those days and enter their SSP as company sick pay.",
    notPaid:
      "SSP of {amount} for {days} was never paid, and no later payment includes it. If it is still owed, take off any pay for those days, and enter the SSP as company sick pay.",
    offTypedSalary: "The sick days take {off} off the salary that was typed, and {left} is paid.",
    typeInstead: "To pay {typed}, add {amount}.",
    removedOwed:
      "This pay run no longer counts {days} as sickness. These days only had SSP: for full pay, {amount} is due on top of the usual pay.",
    removed: "This pay run no longer counts {days} as sickness: check their pay.",
    onHoliday: {
      one: "Without sick days, the holiday of {range} is {count} day, not {days}. Choose “{change}” and save it again.",
      other:
        "Without sick days, the holiday of {range} is {count} days, not {days}. Choose “{change}” and save it again.",
    },
    allHoliday:
      "The employee was off sick on all days of the holiday of {range}. Choose “{remove}”.",
  },
  marks: {
    missed: "Missed periods",
    plannedHoliday: "Holiday planned",
    leaving: "Leaving soon",
    benefits: "Benefits",
    afterLeaving: "After leaving",
    final: "Final payment",
    periods: "{n} periods",
    hoursFor: "Hours for {days}",
    basicPayFor: "Basic pay for {days}",
    noBasicPayFor: "No basic pay for {days}",
  },
  leftOut: {
    title: "Due on this payday, but not in this pay run",
    notTicked: "To pay them now, add them.",
    openDirector:
      "This is the final submission, and it settles the National Insurance of directors. Add them, and enter £0.00 if no pay is due.",
    unpaidDirector:
      "This is the final submission, and it settles the National Insurance of directors. Add them with £0.00, and enter pay only if it is due.",
    add: { one: "Add {count} person", other: "Add {count} people" },
    hasHours: "{file} has pay for them. To pay it, tick them in the list of employees.",
    noHours: "No hours came for them. If pay is owed, tick them and enter it.",
    onPhone: "The employer has entered hours for them on the phone.",
    owed: "If pay is owed, tick them and enter it.",
    noRecord:
      "{file} has pay for them, but no employee was found. Import it again and choose the right employee, or correct the file. Add only people who are new.",
  },
  unpaidBasicPay: {
    title: "Paid in this pay period, but without the usual basic pay",
    extra:
      "To pay it, tick “{label}” beside the name in the list of employees, and enter the amount.",
    laterRun: "Make another pay run, dated {date}, and tick “{label}”.",
  },
  leavePayGoesOn: {
    title: "Leave pay goes on after leaving",
    maternity:
      "{type} goes on unless, after the birth, they work for somebody who didn't employ them in the qualifying week.",
    other:
      "{type} goes on unless they work for somebody who didn't employ them when they qualified for it.",
    text: "To pay it, tick the name in the list of employees. If it has ended, enter its last day in the employee's profile: nothing is due for the week in which the new job began.",
  },
  refusals: {
    title: {
      one: "{count} payment can't be calculated",
      other: "{count} payments can't be calculated",
    },
    text: "The totals are incomplete. Correct or remove the payments marked in red before you send.",
    showFirst: "Go to the first",
    employeeGone: "This employee can no longer be paid by this company. Remove the payment.",
    calculationFailed:
      "This payment can't be calculated. Check the employee's record, or remove the payment.",
  },
  breakdown: {
    pay: "Pay",
    deductions: "From gross to net",
    employer: "Employer",
    basic: "Basic pay",
    hoursAt: "{hours} hours at {rate}",
    benefits: "Payrolled benefits",
    otherPay: "Cash benefits and other pay",
    incomeTax: "Income tax",
    taxRefund: "Income tax refund",
    ni: "National Insurance",
    pension: "Pension",
    studentLoan: "Student loan",
    pgLoan: "Postgraduate loan",
    arrears: "Closed-year arrears",
    arrearsTax: "Tax on the arrears",
    notPaidOut: "Benefits not paid in cash",
    employerPension: "Employer pension",
    cost: "Total cost",
    month1:
      "Taxed on {basis}: it isn't known whether this job paid anything from 6 April until the first payday here. If it didn't, tick so in the employee's starter information, and the tax that was too much comes back.",
  },
  finalChoice: {
    title: "Final submission",
    month12Note:
      "This is the last tax month. If no other pay run follows, and no final submission has gone to HMRC yet, mark this one as the final submission of the year.",
  },
  late: {
    mark: "Late reporting",
    reason: "Late-reporting reason",
    forAll: "Late-reporting reason for everybody",
    mixed: "Different reasons",
  },
  goBack: {
    title: "Go back to the employees?",
    message:
      "The payments are prepared again when you go on from there, so the amounts that you changed are lost. You can also add an employee below the payments.",
    confirm: "Go back",
  },
  leave: {
    title: "Leave this pay run?",
    message: "It isn't saved until you send it, so what you have entered will be lost.",
    uncertain: "If it wasn't saved, what you have entered will be lost.",
    confirm: "Leave",
    stay: "Stay here",
  },
  clientMoved:
    "You no longer look after this client. This pay run wasn't sent: tell whoever does what you have entered.",
  missingReferences: {
    title: "HMRC can't get this pay run yet",
    text: "Enter or correct in the company's details: {names}. You can also save the run now and send it later.",
  },
  provisionalFigures:
    "The figures for {taxYear} are provisional. If they change, make this pay run again.",
  lastYearsFigures:
    "Some figures for {taxYear} are still last year's. Contact support before you send this pay run.",
  annualScheme:
    "By the EPS settings, everybody here is paid once a year, in tax month {month}. If that has changed, change or remove “Annual scheme's pay month” there: the reminders of paydays follow it.",
  farDate: {
    title: "Pay on {date}?",
    future:
      "That is {days} days from today. Once this run exists, its employees can't be paid on an earlier date of that tax year.",
    past: "That was {days} days ago, in the tax year {taxYear}. Once HMRC has this pay run, it can't be taken back.",
    confirm: "Use this date",
  },
  phoneHours: {
    title: {
      one: "Hours from the phone for {count} person",
      other: "Hours from the phone for {count} people",
    },
    text: "The employer entered them for {range}: {names}",
    more: "and {count} more",
    blocked: "Can't be paid on this payment date: {names}",
    review: "Use these hours",
    replaces:
      "These hours replace those of the file, and the overtime and holiday pay of the file go with them: {names}. Enter what is still owed in the payment.",
    failed: "We couldn't check whether the employer entered hours on the phone.",
    whichDays: "Which hours does this payday pay?",
    whichDaysWhy:
      "Some employers pay the hours just worked, others those of the period before. You are asked only once.",
    daysOf: "Those for {range}",
    daysPaid: "This payday pays the hours for {range}.",
    changeDays: "Change to {range}",
    unused:
      "The employer entered {hours} hours on the phone for {range}, but this payment has {paid}. Use the employer's hours, unless they are wrong.",
    unusedEarlier:
      "The employer entered {hours} hours on the phone for the earlier period {range}. If some of them haven't been paid yet, add their pay to this payment.",
    paidTwice:
      "The employer entered {hours} hours on the phone for {range}, and {paid} were paid before. This payment has {paying} more.",
    paidBefore:
      "The employer entered {hours} hours on the phone for the earlier period {range}, and {paid} were paid.",
    add: {
      one: "Add {count} hour to this payment.",
      other: "Add {count} hours to this payment.",
    },
    ask: "Ask whether these come on top. If so, add {hours} hours to this payment. If they are the total, take {difference} hours off.",
    takeOff: {
      one: "Take {count} hour off this payment.",
      other: "Take {count} hours off this payment.",
    },
  },
  imported: {
    open: "Import hours",
    badge: "Imported hours",
    title: {
      one: "Imported for {count} employee: {file}",
      other: "Imported for {count} employees: {file}",
    },
    skipped: "Left out: {names}",
    remove: "Remove this import",
    both: "Pay both",
    samePeople: "{before} has pay for the same people",
  },
  timesheetImport: {
    badge: {
      edited: "edited",
    },
    lines: {
      title: "Imported hours",
      readOnly: "The hours and amounts above come from these lines.",
      edit: "Edit the lines",
      hoursAt: "{hours} h at {rate}",
      hoursAria: "Hours of the line",
      rateAria: "Rate of the line",
      kinds: {
        normal: "Normal hours",
        overtime: "Overtime",
        holiday: "Holiday",
        rolledUpHoliday: "Rolled-up holiday pay",
        bonus: "Bonus",
        commission: "Commission",
      },
    },
  },
  sspCards: {
    period: "Period",
    paidDays: "Days paid",
    deductedDays: "Days taken off",
    daysOff: "{days} of {all} working days, {range}",
    deduction: "Deduction for sick days",
    notInThisPayment:
      "This kind of payment carries no SSP. It is paid with the period's ordinary payment.",
    grossEffect: "Effect on the gross pay: {amount}",
    grossEffectDeduct: "Effect on the gross pay, after the deduction: {amount}",
    beforePeriod: "Days before this period: {days}",
  },
  leaveCards: {
    standard: "Weekly rate {weekly} × {weeks} weeks",
    split: "First six weeks: {first} + standard rate: {standard}",
    paidDays: "Days in this payment",
    awe: "Average weekly earnings",
    used: "Weeks paid before",
    remaining: "Weeks left, including these",
    week: "Pay week",
    dates: "Dates",
    weeklyRate: "Weekly rate",
    amount: "Amount",
  },
} as const;
