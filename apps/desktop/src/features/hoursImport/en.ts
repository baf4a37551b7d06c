export const en = {
  "timesheetImport": {
    "title": "Import hours",
    "forPayday": "For the pay run of {date}",
    "stages": {
      "file": "File",
      "mapping": "Columns",
      "preview": "Preview",
      "applied": "Result"
    },
    "inColumn": "column “{column}”",
    "worksAt": "this person is at {company}",
    "fixedByFileRates": "the file's rates would be enough",
    "file": {
      "freq": "Pay frequency",
      "period": "The hours were worked in",
      "thisPeriod": "This pay period",
      "previousPeriod": "The previous pay period",
      "label": "Timesheet file",
      "types": "A timesheet as CSV, XLSX or JSON, up to 30 MB",
      "reading": "Reading the file…",
      "sampleSummary": "Sample: one row an employee",
      "sampleShift": "Sample: one row a shift"
    },
    "phone": {
      "name": "Hours from the phone app",
      "text": {
        "one": "The employer entered hours for {count} employee, {start} to {end}.",
        "other": "The employer entered hours for {count} employees, {start} to {end}."
      },
      "review": "Review",
      "failed": "Hours from the phone app couldn't be looked up."
    },
    "applied": {
      "selected": {
        "one": "{count} employee was added to the pay run",
        "other": "{count} employees were added to the pay run"
      },
      "rates": {
        "one": "{count} hourly rate was saved on the employee's record.",
        "other": "{count} hourly rates were saved on the employees' records."
      },
      "skipped": "Left out"
    },
    "howTo": {
      "title": "How to export hours from other software",
      "quorvex": {
        "name": "Spreadsheet",
        "text": "Fill in one of the two samples and keep its headers. The columns are recognised, and employees are matched by payroll ID or NI number."
      },
      "deputy": {
        "name": "Deputy",
        "text": "Export the approved timesheets as CSV, with each employee's export code set to their payroll ID. Choose “One row a shift”, then map the code, the date and the hours by hand."
      },
      "rotacloud": {
        "name": "RotaCloud",
        "text": "Export the pay period's timesheets as CSV, with payroll IDs. Map the payroll ID and each column of hours by hand, and save the mapping for next time."
      },
      "planday": {
        "name": "Planday",
        "text": "Export the payroll report as CSV or XLSX. Choose “One row a pay line”, map the salary identifier to the payroll ID and the salary code to the pay code, then give each code its kind."
      },
      "brightpay": {
        "name": "BrightPay",
        "text": "Use the CSV file of hourly payments that was prepared for it. Its columns are recognised; check them before you go on."
      },
      "sage": {
        "name": "Sage",
        "text": "Use the timesheet file of payments, with a header row. Choose “One row a pay line”, then map the employee reference, the payment reference, the hours and the rate by hand."
      }
    },
    "mapping": {
      "run": "Check the hours",
      "beta": "This layout is recognised on a trial basis. Check every column.",
      "start": "Worked from",
      "end": "Worked to",
      "dateRequired": "Enter the date.",
      "saveAs": "Save this mapping as",
      "saveAsHint": "Optional: next time this step is skipped",
      "sheet": "Worksheet",
      "layout": "Layout",
      "layouts": {
        "shift": "One row a shift",
        "lines": "One row a pay line",
        "summary": "One row an employee"
      },
      "dateFormat": "Date format",
      "hoursFormat": "Hours format",
      "hoursFormats": {
        "decimal": "Decimal (7.5)",
        "hhmm": "Hours and minutes (7:30)",
        "minutes": "Minutes (450)"
      },
      "decimal": "Decimal mark",
      "decimals": {
        "dot": "Point",
        "comma": "Comma"
      },
      "column": "Column in the file",
      "sample": "First values",
      "target": "Import as",
      "kind": "Kind",
      "multiplier": "Multiplier",
      "payCodes": "Pay codes",
      "payCodeRows": "rows: {n}",
      "targets": {
        "payrollId": "Payroll ID",
        "nino": "NI number",
        "displayName": "Name",
        "date": "Date",
        "periodStart": "Period start",
        "periodEnd": "Period end",
        "start": "Start time",
        "end": "End time",
        "breakMinutes": "Break in minutes",
        "hours": "Hours",
        "payCode": "Pay code",
        "rate": "Hourly rate",
        "multiplier": "Multiplier",
        "amount": "Amount",
        "flag": "Yes or no flag",
        "ignore": "Don't import"
      },
      "kinds": {
        "normal": "Normal",
        "overtime": "Overtime",
        "holiday": "Holiday",
        "sick": "Sick",
        "bonus": "Bonus",
        "commission": "Commission",
        "ignore": "Don't import"
      },
      "problems": {
        "MAPPING_INVALID": "The mapping can't be read",
        "MAPPING_LAYOUT": "The layout doesn't fit these columns",
        "MAPPING_DATE_FORMAT": "Choose a date format",
        "MAPPING_HOURS_FORMAT": "Choose an hours format",
        "MAPPING_DECIMAL": "Choose a decimal mark",
        "MAPPING_HEADER_ROW": "The headers must be in the first 20 rows",
        "MAPPING_COLUMNS": "Map at least one column",
        "MAPPING_SOURCE": "A mapped column isn't in the file",
        "MAPPING_TARGET": "A column has an unknown target",
        "MAPPING_KIND": "A column has an unknown kind",
        "MAPPING_FLAG": "A yes or no column has an unknown meaning",
        "MAPPING_MULTIPLIER": "Enter each multiplier as a number such as 1.5, or a fraction such as 4/3",
        "MAPPING_SLOT": "A group of columns is invalid",
        "MAPPING_DUPLICATE_TARGET": "Two columns are imported as the same thing",
        "MAPPING_NO_KEY": "Choose the column with the payroll ID or the NI number",
        "MAPPING_NO_DATE": "Choose the column with the date of the shift",
        "MAPPING_NO_HOURS": "Choose a column with hours, start and end times, or an amount",
        "MAPPING_PAY_CODES": "Give each pay code a kind"
      }
    },
    "preview": {
      "applicable": "Employees ready",
      "rows": "Rows read",
      "unmatched": "Rows not matched",
      "errors": "Errors",
      "tooMany": "One pay run takes at most {max} employees. Pay the others in a second run.",
      "employee": "Employee",
      "employees": "Employees",
      "notes": "Notes",
      "row": "Row",
      "none": "No row matches an employee",
      "onlyBlocked": "Show only employees with errors",
      "noneBlocked": "No employee has an error",
      "errorRows": "Rows with errors, which are left out",
      "unmatchedRows": "Rows that match no employee",
      "useFileRates": "Pay the file's rates",
      "saveRates": "Save them on the employees' records",
      "useHolidayRates": "Pay holiday at the 52-week rate",
      "override": "Give a reason",
      "addAbsence": "Add the absence",
      "report": "Download the problems",
      "apply": "Add to the pay run"
    },
    "override": {
      "title": "Pay below the minimum wage",
      "text": "{name} would get {short} less than the minimum wage of {rate} an hour ({band}). That is lawful in a few cases only. Your reason is kept in the audit log.",
      "reason": "Reason",
      "reasons": {
        "ACCOMMODATION_OFFSET": "Accommodation offset",
        "FAMILY_WORKER": "Family member who lives with the employer",
        "OTHER": "Another reason"
      },
      "note": "Explanation",
      "noteHint": "From 10 to 500 characters",
      "save": "Save the reason"
    },
    "nmwReasons": {
      "OFF_PAYROLL": "off-payroll worker",
      "PENSION_PAYEE": "pension payee",
      "DIRECTOR_NO_CONTRACT": "director without a contract",
      "UNDER_16": "under 16",
      "NO_RATES": "no rates for this period"
    },
    "issues": {
      "UNMATCHED": "No employee has this payroll ID or NI number",
      "ID_AMBIGUOUS": "Two employees have this payroll ID",
      "NINO_AMBIGUOUS": "Two employees have this NI number",
      "ID_NINO_CONFLICT": "The payroll ID and the NI number belong to different people",
      "ID_INVALID": "The payroll ID can't be read",
      "NINO_INVALID": "The NI number isn't valid",
      "VALUE_INVALID": "A number can't be read",
      "HOURS_INVALID": "The hours can't be read",
      "HOURS_MISSING": "The hours are missing",
      "HOURS_IMPOSSIBLE": "{hours} hours isn't possible",
      "NEGATIVE_HOURS": "Negative values can't be imported",
      "AMOUNT_MISSING": "The amount is missing",
      "MULTIPLIER_INVALID": "The multiplier can't be read",
      "MULTIPLIER_MISSING": "The overtime has no multiplier",
      "DATE_INVALID": "The date can't be read",
      "DATE_MISSING": "The date is missing",
      "TIME_INVALID": "The time can't be read",
      "TIME_MISSING": "The start or end time is missing",
      "OUTSIDE_PERIOD": "The dates are outside the work period",
      "PAY_CODE_UNKNOWN": "The pay code “{payCode}” has no kind yet: go back and give it one",
      "PAYMENT_NOT_TAXED": "A payment free of tax or NI can't be imported",
      "ROW_TOO_LONG": "The row has more cells than the file has columns",
      "ROWS_LEFT_OUT": "Rows left out because of errors: {rows}",
      "TOO_MANY_LINES": "More than {max} different pay lines",
      "DAY_OVER_24_HOURS": "More than 24 hours on {days}",
      "EMPLOYEE_LEFT": "Left on {leftOn}",
      "OPEN_PAYROLL": "Already has a payroll in this period",
      "RATE_DIFFERS": "The file's rate is {file}, the record's is {record}",
      "NO_RATE": "There is no hourly rate for these hours ({kind})",
      "BONUS_EQUALS_PAY": "The bonus of {amount} equals the pay for the hours. Is the column mapped correctly?",
      "SICK_NO_ABSENCE": "Sick on {days}, but no absence is recorded",
      "SICK_NO_DATES": "Sick hours without dates: record the absence for SSP",
      "ROLLED_UP_HOLIDAY": "Rolled-up holiday pay of 12.07% is added",
      "HOLIDAY_ROLLED_UP": "Has holiday hours, although holiday pay is rolled up",
      "HOURS_BAND_HINT": "The record has no hours band; {hours} hours a week would be band {band}",
      "HOLIDAY_RATE": "52-week holiday rate: {rate}, from {weeksUsed} weeks",
      "HOLIDAY_RATE_CHECK": "Holiday would be paid at {used}, below the 52-week rate of {rate}",
      "HOLIDAY_RATE_PAID": "Holiday is paid at the 52-week rate of {rate}",
      "BELOW_NMW": "{short} below the minimum wage of {rate} an hour",
      "BELOW_NMW_FILE_RATES": "At the file's rates, {short} below the minimum wage of {rate} an hour",
      "BELOW_NMW_SALARIED": "For these hours the salary is {short} below the minimum wage of {rate} an hour",
      "NMW_RATES_MISSING": "The minimum wage wasn't checked: there are no rates for this period",
      "NMW_NOT_CHECKED": "The minimum wage wasn't checked: {reason}",
      "DOB_MISSING": "No date of birth, so the highest minimum wage was used",
      "EMPLOYEE_CHANGED": "The record changed after the preview. Import the hours again",
      "EMPLOYEE_NOT_FOUND": "The employee no longer exists",
      "NOT_APPLICABLE": "The hours have errors",
      "NO_HOURS": "There is nothing to pay",
      "NOT_SELECTABLE": "Can't have an ordinary payment on this payment date"
    },
    "errors": {
      "generic": "That didn't work. Please try again.",
      "TIMESHEET_TOO_LARGE": "The file is larger than 30 MB.",
      "TIMESHEET_TYPE": "Choose a CSV, XLSX or JSON file.",
      "TIMESHEET_ENCRYPTED": "The workbook has a password. Save a copy without one.",
      "TIMESHEET_LIMIT": "The file has too many rows or columns. Split it into smaller files.",
      "TIMESHEET_PARSE": "The file can't be read.",
      "TIMESHEET_PARSE_TIMEOUT": "The file took too long to read. Try a smaller one.",
      "TIMESHEET_EMPTY": "The file has no rows.",
      "TIMESHEET_NO_FILE": "Choose a file.",
      "TIMESHEET_UPLOAD_INVALID": "The upload didn't arrive whole. Try again.",
      "TIMESHEET_PAYDATE_INVALID": "The payment date isn't valid.",
      "TIMESHEET_FREQ_INVALID": "Hours can't be imported for this pay frequency.",
      "TIMESHEET_PERIOD_INVALID": "Enter a work period that ends after it starts.",
      "TIMESHEET_PERIOD_LENGTH": "The work period must be exactly one pay period long.",
      "TIMESHEET_MAPPING_INVALID": "The columns aren't mapped completely.",
      "TIMESHEET_MAPPING_NAME": "Enter a name of up to 60 characters.",
      "TIMESHEET_MAPPING_NAME_TAKEN": "Another mapping has this name.",
      "TIMESHEET_MAPPING_NOT_FOUND": "This mapping no longer exists.",
      "TIMESHEET_IMPORT_NOT_FOUND": "This import no longer exists. Upload the file again.",
      "TIMESHEET_IMPORT_STATE": "This import was already used or replaced. Upload the file again."
    },
    "settings": {
      "title": "Saved timesheet mappings",
      "description": "A file with the same headers is imported with its saved mapping.",
      "none": "No mapping has been saved yet",
      "name": "Name",
      "lastUsed": "Last used",
      "rename": "Rename"
    },
    "history": {
      "title": "Pay of the previous 52 weeks",
      "description": "Holiday pay is based on the last 52 paid weeks. If other software paid some of them, import those weeks once.",
      "template": "Download the template",
      "label": "File of weekly pay",
      "types": "Weekly pay as CSV, up to 2 MB",
      "counts": "Weeks: {weeks} · employees: {employees}",
      "hasErrors": "Rows with a problem: {n}. Correct the file and choose it again.",
      "line": "Line {line}",
      "save": "Save the weeks ({n})",
      "saved": "Saved. Weeks: {weeks} · employees: {employees}",
      "errors": {
        "generic": "The file couldn't be checked or saved. Please try again.",
        "HOLIDAY_HISTORY_TOO_LARGE": "The file is larger than 2 MB.",
        "HOLIDAY_HISTORY_EMPTY": "The file has no weeks.",
        "HOLIDAY_HISTORY_TOO_MANY_ROWS": "The file has more than 60,000 rows.",
        "HOLIDAY_HISTORY_PARSE": "The file can't be read as CSV.",
        "HOLIDAY_HISTORY_COLUMNS": "The file needs the columns Payroll ID or NINO, Week starting, Hours and Pay.",
        "HOLIDAY_HISTORY_INVALID": "Some rows have problems, so nothing was saved."
      },
      "rowErrors": {
        "HOLIDAY_HISTORY_ID_AMBIGUOUS": "two employees have this payroll ID",
        "HOLIDAY_HISTORY_NINO_AMBIGUOUS": "two employees have this NI number",
        "HOLIDAY_HISTORY_ID_NINO": "the payroll ID and the NI number belong to different people",
        "HOLIDAY_HISTORY_NO_EMPLOYEE": "no employee has this payroll ID or NI number",
        "HOLIDAY_HISTORY_NO_KEY": "a payroll ID or an NI number is needed",
        "HOLIDAY_HISTORY_DATE": "the week's first day isn't a date",
        "HOLIDAY_HISTORY_NOT_SUNDAY": "the week must start on a Sunday",
        "HOLIDAY_HISTORY_DATE_RANGE": "the week must be in the past, and at most 106 weeks ago",
        "HOLIDAY_HISTORY_NUMBER": "hours and pay must be numbers with at most two decimals",
        "HOLIDAY_HISTORY_NO_HOURS": "there is pay, but there are no hours",
        "HOLIDAY_HISTORY_EXCLUDED": "Excluded must be empty, “sick” or “statutory”",
        "HOLIDAY_HISTORY_DUPLICATE": "this employee's week is in the file twice"
      }
    }
  },
  "frequency": {
    "W1": "Weekly",
    "W2": "Fortnightly",
    "W4": "Four-weekly",
    "M1": "Monthly",
    "M3": "Quarterly",
    "M6": "Half-yearly",
    "MA": "Annual",
    "IR": "Irregular",
    "IO": "One-off"
  }
} as const;
