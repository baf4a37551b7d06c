export const en = {
 "payroll": {
  "title": "Payroll",
  "company": "Company",
  "eps": "EPS",
  "pensions": "Pension contributions",
  "newRun": "New pay run",
  "firstRun": "Start the first pay run",
  "payslips": "Payslips",
  "actions": "Actions",
  "runs": {
   "title": "Pay runs",
   "taxYear": "Tax year",
   "month": "Tax month",
   "all": "All",
   "monthChip": "M{n}",
   "noRuns": "No pay runs in this tax month",
   "count": "Pay runs",
   "payDate": "Pay date",
   "employees": "Employees",
   "gross": "Gross pay",
   "net": "Net pay",
   "employerCost": "Employer cost",
   "hmrc": "Due to HMRC",
   "fps": "FPS",
   "open": "Open pay run",
   "actionsOf": "Actions for the pay run of {date}",
   "noneHere": "No pay runs in this period",
   "empty": "No pay runs yet",
   "emptyText": "A pay run works out everybody's pay, makes the payslips and reports them to HMRC."
  },
  "records": {
   "employee": "Employee",
   "gross": "Gross",
   "tax": "Tax",
   "ni": "NI",
   "pension": "Pension",
   "net": "Net",
   "actionsOf": "Payslip actions: {name}",
   "ofRun": "Pay run of {date}",
   "showAll": "Show all payslips",
   "empty": "No payslips yet",
   "emptyText": "Every payment in a pay run gets a payslip."
  },
  "card": {
   "title": "About the employee",
   "position": "Job title",
   "email": "Email",
   "phone": "Phone",
   "location": "Location",
   "salary": "Salary or hourly rate",
   "joined": "Started",
   "left": "Left",
   "inactive": "Inactive"
  }
 },
 "banner": {
  "label": "Pay runs that HMRC doesn't have",
  "title": {
   "one": "{count} pay run is not with HMRC yet",
   "other": "{count} pay runs are not with HMRC yet"
  },
  "loadFailed": "It couldn't be checked whether HMRC has every pay run.",
  "inFlight": {
   "one": "{count} pay run is waiting for HMRC's answer. This page updates by itself.",
   "other": "{count} pay runs are waiting for HMRC's answer. This page updates by itself."
  },
  "paid": "Paid {date}",
  "net": "{amount} net",
  "employees": "{count} employees",
  "employeeCount": "{count} employee(s)",
  "andMore": "and {count} more",
  "recheck": "Check again",
  "send": "Send to HMRC",
  "more": "More actions",
  "editEmployee": "Edit an employee",
  "waiting": "Waiting for HMRC's answer…",
  "answerLater": "HMRC hasn't answered yet. The answer will appear here; don't send the run again.",
  "valid": "FPS is valid — ready to send.",
  "stillIssues": "Re-checked — there are still issues to fix.",
  "recheckFailed": "Re-check failed",
  "unreadable": "The run could not be read",
  "submitted": "Submitted to HMRC; awaiting response…",
  "accepted": "HMRC accepted the submission.",
  "rejected": "HMRC rejected: {error}",
  "rejectedTitle": "HMRC rejected this pay run",
  "rejectedText": "Correct the records, check the run again and send it. Do this before the next pay run: until then these payments don't count.",
  "backToDraft": "The pay run was not sent: its last check found problems.",
  "notSent": "The FPS couldn't be sent to HMRC. You can send it again.",
  "submitUnknown": "HMRC response not received; it may have been submitted. Do NOT resend.",
  "submitError": "Submit failed; batch is \"ready\" again.",
  "statusChanged": "Batch status changed.",
  "notReady": "Batch is not ready.",
  "submitFailed": "Submit failed",
  "actionFailed": "Action failed",
  "correction": "This run reports arrears for a closed tax year. It is sent by itself once HMRC has accepted the pay run that paid them, and can only be discarded together with that run.",
  "discard": "Discard pay run",
  "discardTitle": "Discard this pay run?",
  "discardText": "{run}. Its payslips are deleted and its employees can be paid for the period again. This can't be undone.",
  "discarded": "Draft discarded",
  "discardFailed": "Could not discard the draft",
  "stuck": {
   "open": "Recover",
   "title": "Recover a stuck submission",
   "text": "Contact with HMRC was lost while this FPS was being sent. First look in the employer's HMRC account to see whether it arrived.",
   "choice": "What should happen?",
   "resend": "Make it ready to send again",
   "resendHint": "If HMRC has it already, the pay is reported twice.",
   "abandon": "Put it back to draft",
   "abandonHint": "Nothing is sent.",
   "notReceived": "I have checked that HMRC did not receive this FPS",
   "done": {
    "resend": "The pay run is ready to be sent again.",
    "abandon": "The pay run is a draft again."
   },
   "acknowledged": "HMRC has acknowledged this submission, so it can't be taken back or sent again. Its status will update by itself.",
   "tooSoon": "This submission may still be on its way. Wait a few minutes and try again."
  }
 },
 "createPayrollModal": {
  "lateReasonDialog": {
   "title": "Why is this reported late?",
   "description": "The payday has passed. HMRC may charge a penalty unless each payment has a reason.",
   "reason": "Reason",
   "forAll": "Reason for everybody",
   "mixed": "Different reasons",
   "cancel": "Cancel",
   "saveAndSend": "Save and send",
   "saveFailed": "The reasons couldn't be saved."
  }
 },
 "companySettingsModal": {
  "schemeCeased": {
   "finalChoice": {
    "saved": "Final submission choice saved",
    "changeFailed": "The final submission choice couldn't be saved."
   }
  }
 },
 "companyTransfer": {
  "carried": {
   "markReviewed": "Mark as reviewed",
   "reviewedDone": "Marked as reviewed"
  },
  "errors": {
   "BATCH_CARRIED_REVIEW": "The company's previous agent prepared this pay run. Review it before you send it.",
   "TRANSFER_SERVER_ERROR": "The review couldn't be saved. Please try again."
  }
 },
 "createPayrollPage": {
  "kpi": {
   "gross": "Gross pay",
   "net": "Net pay",
   "hmrc": "Due to HMRC"
  },
  "table": {
   "employee": "Employee",
   "gross": "Gross",
   "tax": "Tax",
   "niAmount": "NI",
   "pension": "Pension",
   "loans": "Loans",
   "net": "Net",
   "total": "Total"
  }
 },
 "payRun": {
  "title": "Pay run",
  "downloadPdf": "Download PDF",
  "makingPdf": "Making the PDF",
  "pdfFailed": "The PDF couldn't be made.",
  "share": {
   "title": "Share",
   "preparing": "Preparing the summary",
   "moment": "This takes a moment.",
   "failed": "The summary couldn't be prepared.",
   "emailSubject": "Pay run summary: {company}, {date}",
   "emailBody": "<p>Hello,</p><p>Here is the summary of the pay run of {date} for {company}.</p><p>Kind regards,</p>"
  },
  "publish": {
   "title": "Payslips in the phone app",
   "published": "Published",
   "publishedOn": "Published on {date}",
   "seen": "Seen by the employee",
   "onHold": "On hold",
   "onHoldUntil": "On hold until {date}",
   "notPublished": "Not published",
   "seenCount": "Seen by {seen} of {total}",
   "publish": "Publish now",
   "hold": "Hold until payday",
   "release": "Release the hold",
   "notAcceptedHint": "Payslips can be published once HMRC has accepted the pay run.",
   "failed": "The publication couldn't be changed.",
   "done": {
    "publish": "Payslips published",
    "hold": "Payslips are held until payday",
    "release": "The hold is released"
   }
  },
  "pdf": {
   "heading": "Pay run summary",
   "payeRef": "PAYE reference",
   "period": "Period",
   "payDate": "Pay date",
   "employees": "Employees",
   "fps": "FPS",
   "totalCost": "Total cost",
   "employeesTitle": "Employees",
   "employerTitle": "Cost to the employer",
   "employerNi": "Employer NI",
   "employerPension": "Employer pension",
   "hmrcTitle": "Payment to HMRC",
   "payeTax": "PAYE tax",
   "employeeNi": "Employee NI",
   "studentLoans": "Student and postgraduate loans",
   "employerMissing": "Some payments have no employer figures, so the employer's totals can't be shown.",
   "generatedOn": "Generated on {date}",
   "footer": "Confidential: contains personal pay information",
   "page": "Page {page} of {pages}"
  }
 }
} as const;
