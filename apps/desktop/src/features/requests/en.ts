export const en = {
  requests: {
    title: "Requests",
    description: "Questions and changes that employers and employees send from the phone app.",
    emptyTitle: "No requests",
    emptyText: "Requests from the phone app appear here. Check the filters if you expected some.",
    more: "Show more",
    unread: "New",
    choose: "Choose a request to read and answer it",
    backToList: "All requests",
    filters: {
      status: "Status",
      open: "Open",
      closed: "Closed",
      source: "Sender",
      anySource: "Any sender",
      kind: "Type",
      anyKind: "Any type",
      company: "Company",
      anyCompany: "Any company",
      assigned: "Assignment"
    },
    assigned: {
      any: "Anybody's",
      me: "Assigned to me",
      none: "Unassigned"
    },
    source: {
      employee: "Employee",
      employer: "Employer"
    },
    status: {
      open: "Open",
      in_progress: "In progress",
      waiting_client: "Waiting for client",
      resolved: "Resolved",
      rejected: "Rejected",
      withdrawn: "Withdrawn"
    },
    kind: {
      payslip_query: "Payslip query",
      details_change: "Change of details",
      document_request: "Document request",
      question: "Question",
      correction: "Correction",
      support: "Support",
      starter: "New starter",
      leaver: "Leaver",
      change: "Pay or job change"
    },
    category: {
      hours: "Hours",
      overtime: "Overtime",
      missing_pay: "Missing pay",
      tax_code: "Tax code",
      ni: "National Insurance",
      pension: "Pension",
      deduction: "Deduction",
      statutory_pay: "Statutory pay",
      other: "Other"
    },
    docType: {
      employment_letter: "Employment letter",
      p60_copy: "Copy of a P60",
      p45_copy: "Copy of a P45",
      other: "Other"
    },
    reason: {
      resigned: "Resigned",
      dismissed: "Dismissed",
      redundancy: "Redundancy",
      retired: "Retired",
      death: "Died",
      end_of_contract: "End of contract",
      other: "Other"
    },
    resolution: {
      no_change: "No change needed",
      next_payroll: "Goes into the next pay run",
      corrected: "Corrected",
      applied: "Applied",
      declined: "Declined"
    },
    move: {
      in_progress: "Start work",
      waiting_client: "Wait for client",
      resolved: "Resolve",
      rejected: "Reject"
    },
    frequency: {
      W1: "Weekly",
      W2: "Every 2 weeks",
      W4: "Every 4 weeks",
      M1: "Monthly"
    },
    gender: {
      male: "Male",
      female: "Female"
    },
    pay: {
      salary: "{amount} a year",
      hourly: "{amount} an hour",
      hours: "{hours} hours",
      hoursPerWeek: "{hours} hours a week"
    },
    loanPlan: "Plan {plan}",
    fields: {
      name: "Name",
      address: "Address",
      phone: "Phone",
      email: "Email",
      pay: "Pay",
      jobTitle: "Job title",
      payFrequency: "Pay frequency",
      dateOfBirth: "Date of birth",
      gender: "Gender",
      nino: "National Insurance number",
      firstPayDate: "First payday",
      leavingDate: "P45 leaving date",
      taxCode: "P45 tax code",
      previousPay: "P45 pay to date",
      previousTax: "P45 tax to date",
      starterDeclaration: "Starter declaration",
      studentLoan: "Student loan",
      postgradLoan: "Postgraduate loan",
      isDirector: "Director",
      note: "Note",
      finalPayNotes: "Notes on final pay",
      paymentAfterLeaving: "Payment after leaving"
    },
    panel: {
      category: "About",
      message: "Message",
      wholeMessage: "Read the whole message",
      docType: "Document",
      effectiveDate: "Takes effect on",
      lastWorkingDay: "Last working day",
      reason: "Reason",
      startDate: "Start date",
      jobTitle: "Job title",
      employee: "Employee",
      changeInProfile: "Make this change in the employee's profile, then resolve the request.",
      openProfile: "Open profile",
      assignedTo: "Assigned to",
      apply: "Apply",
      conversation: "Conversation",
      noMessages: "No messages yet.",
      author: {
        client: "Client",
        staff: "Payroll team",
        system: "Quorvex"
      },
      previousTeam: "Previous agent",
      ownerOpens: "Only the account owner can open attachments.",
      reply: "Reply",
      replyHint: "The sender sees this in the phone app.",
      sendReply: "Send reply",
      closeTitle: {
        resolved: "Resolve {ref}",
        rejected: "Reject {ref}"
      },
      outcome: "Outcome",
      outcomeRequired: "Choose an outcome",
      note: "Note for the sender",
      replyFailed: "The reply couldn't be sent",
      actionFailed: "The request couldn't be changed",
      applyBadDraft: "The starter's details are incomplete. Ask the employer for the rest, or add the employee by hand."
    }
  }
} as const;
