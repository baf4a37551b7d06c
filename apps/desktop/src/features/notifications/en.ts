import type { NotificationCode } from "@quorvex/contracts/notificationCodes";

type After<Code, Group extends string> = Code extends `${Group}.${infer Rest}` ? Rest : never;

/** A title and a body for each code. Those of "request.new" stand under `request`, and there under `new`. */
type TextsOf<Code extends string> = {
  [Name in Code extends `${infer Group}.${string}` ? Group : Code]: Name extends Code
    ? { title: string; body: string }
    : TextsOf<After<Code, Name>>;
};

export const en = {
  notifications: {
    title: "Notifications",
    bell: { one: "Notifications, {count} unread", other: "Notifications, {count} unread" },
    unknown: "New notification",
    drawer: {
      unread: { one: "{count} unread", other: "{count} unread" },
      allRead: "Nothing unread",
      isUnread: "Unread",
      markAllRead: "Mark all as read",
      markRead: "Mark as read",
      dismiss: "Dismiss",
      approve: "Approve",
      reject: "Reject",
      loadMore: "Show older",
      emptyTitle: "You're all caught up",
      emptyText: "HMRC's answers, deadlines and your team's requests appear here.",
    },
    sections: { work: "Deadlines and HMRC problems", news: "Other notifications" },
    severity: { info: "Information", warning: "Warning", critical: "Urgent" },
    reasons: {
      noPayment: "no pay run was made",
      noPaymentInfrequent: "no pay run was made",
      recovery: "statutory pay to reclaim",
      levy: "Apprenticeship Levy",
      final: "final submission",
    },
    freq: {
      W1: "weekly",
      W2: "fortnightly",
      W4: "four-weekly",
      M1: "monthly",
      M3: "quarterly",
      M6: "half-yearly",
      MA: "annual",
      IO: "one-off",
      IR: "irregular",
    },
    statTypes: {
      statutoryMaternityPay: "Maternity pay",
      statutoryPaternityPay: "Paternity pay",
      statutoryAdoptionPay: "Adoption pay",
      sharedParentalPay: "Shared parental pay",
      statutoryNeonatalCarePay: "Neonatal care pay",
      statutoryParentalBereavementPay: "Parental bereavement pay",
      statutorySickPay: "Sick pay",
    },
    /** For an agent whose office has no name. */
    unnamedOffice: {
      transferIncoming: { title: "The other agent asks you to take over a company" },
      transferNeedsApproval: { title: "The other agent asks to take over {companyName}" },
      transferAccepted: { title: "The other agent agreed to the transfer" },
      transferCompletedOut: { title: "{companyName} has moved to the other agent" },
      transferCompletedIn: { body: "Transfer {ref} is complete." },
      transferRevertRequested: { title: "The other agent asks to undo a transfer" },
      transferDirectorStarted: { body: "Answer transfer {ref} by {dueDate}." },
    },
    /** A forgotten pay run is likelier than a month in which nobody was paid. */
    unpaidMonth: {
      epsMonthDue: {
        body: "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS by {due}.",
      },
      epsMonthOverdue: {
        body: "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS, which was due on {due}.",
      },
    },
    /** The same, where somebody is paid quarterly or less often. */
    unpaidMonthInfrequent: {
      epsMonthDue: {
        body: "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS by {due}. It can also declare a period of inactivity.",
      },
      epsMonthOverdue: {
        body: "No pay run was made for that month. If people were paid, make it now. Otherwise send the EPS, which was due on {due}. It can also declare a period of inactivity.",
      },
    },
    /** Its payday can be any day of the scheme's month. */
    annualScheme: { payrollRunDue: { title: "Annual pay run due by {payDate}" } },
    closedBanks: {
      payrollRunDue: {
        body: "Make the {freq} pay run, and send it to HMRC. No bank pays on that day, so pay people by {payBy}.",
      },
    },
    missedPayday: {
      payrollRunDue: {
        title: "No pay run was made for {payDate}",
        body: "If people are owed pay, make the {freq} pay run now, and send it to HMRC.",
      },
    },
    items: {
      fpsAccepted: {
        title: "HMRC accepted the FPS",
        body: "The pay run of {payDate} has been reported.",
      },
      fpsRejected: {
        title: "HMRC rejected the FPS",
        body: "The Payroll page says what to do about the payday of {payDate}. {errorText}",
      },
      fpsUncertain: {
        title: "The outcome of an FPS is unknown",
        body: "HMRC may or may not have the pay run of {payDate}. Check before you send it again.",
      },
      fpsChanged: {
        title: "FPS not sent: its data changed",
        body: "The pay run of {payDate} changed after it was queued. Review it and send it again.",
      },
      fpsSendError: {
        title: "The FPS couldn't be sent",
        body: "The pay run of {payDate} has not reached HMRC. {errorText}",
      },
      epsAccepted: {
        title: "HMRC accepted the EPS",
        body: "Tax month {taxMonth} of {taxYear} has been reported.",
      },
      epsRejected: {
        title: "HMRC rejected the EPS",
        body: "The EPS page says what to do about tax month {taxMonth} of {taxYear}. {errorText}",
      },
      epsUncertain: {
        title: "The outcome of an EPS is unknown",
        body: "HMRC may or may not have the EPS for tax month {taxMonth} of {taxYear}. Check before you send it again.",
      },
      epsChanged: {
        title: "EPS not sent: its data changed",
        body: "The figures for tax month {taxMonth} of {taxYear} changed. Review the EPS and send it again.",
      },
      epsSendError: {
        title: "The EPS couldn't be sent",
        body: "The EPS for tax month {taxMonth} of {taxYear} has not reached HMRC. {errorText}",
      },
      epsMonthDue: {
        title: "EPS due for tax month {taxMonth}",
        body: "Send it by {due}. Reason: {reasons}.",
      },
      epsMonthOverdue: {
        title: "EPS overdue for tax month {taxMonth}",
        body: "It was due on {due}. Reason: {reasons}.",
      },
      epsMonthRecoveryLate: {
        title: "Statutory pay not yet reclaimed",
        body: "The amount for tax month {taxMonth} wasn't claimed by {due}. You can still claim it on a later EPS. This month's payment, if there is one, is due without it.",
      },
      epsInactivityHint: {
        title: "No pay run for tax month {taxMonth} and the next",
        body: "If nobody will be paid for a while, declare a period of inactivity on an EPS.",
      },
      payePaymentDue: {
        title: "PAYE payment due on {payBy}",
        body: "Pay HMRC the tax and National Insurance for tax month {taxMonth}.",
      },
      payePaymentDueQuarter: {
        title: "Quarterly PAYE payment due on {payBy}",
        body: "Pay HMRC for the quarter that ends with tax month {taxMonth}.",
      },
      fpsDueSoon: {
        title: "FPS to send by {payDate}",
        body: "The pay run hasn't been sent. HMRC needs it on or before payday.",
      },
      fpsLate: {
        title: "The FPS is late",
        body: "The payday was {payDate}. Send the pay run now. Choose a late reporting reason only if it is true.",
      },
      fpsLateEasement: {
        title: "The FPS is more than three days late",
        body: "The payday was {payDate}, and HMRC may charge a penalty. Send the pay run now.",
      },
      correctionNotSent: {
        title: "A correction hasn't been sent",
        body: "The correction for {taxYear} is still waiting to go to HMRC.",
      },
      payrollRunDue: {
        title: "Pay run due on {payDate}",
        body: "Make the {freq} pay run, and send it to HMRC.",
      },
      finalPrompt: {
        title: "Is this the last pay run of {taxYear}?",
        body: "If so, mark the pay run of {payDate} as the final submission.",
      },
      finalMissing: {
        title: "Final submission due for {taxYear}",
        body: "Send it to HMRC by {due}.",
      },
      finalMissingLate: {
        title: "Final submission overdue for {taxYear}",
        body: "It was due on {due}. Send it now.",
      },
      finalMissingCeased: {
        title: "Final submission needed",
        body: "The PAYE scheme ceased on {date}. Tell HMRC in a final submission.",
      },
      newYearCodes: {
        title: "Check the tax codes for {taxYear}",
        body: "Apply HMRC's tax code notices before the first pay run.",
      },
      rtiSettingsNewYear: {
        title: "Confirm the settings for {taxYear}",
        body: "Say whether the company gets Small Employers' Relief this year.",
      },
      eaClaimReminder: {
        title: "Claim Employment Allowance for {taxYear}",
        body: "It was claimed last year, and has to be claimed again each year.",
      },
      p60Due: {
        title: "P60s due by {due}",
        body: "Give a P60 for {taxYear} to everyone who was employed on 5 April.",
      },
      p11dDue: { title: "P11D(b) due by {due}", body: "Report the benefits of {taxYear} to HMRC." },
      class1aDue: {
        title: "Class 1A National Insurance due by {due}",
        body: "Pay HMRC the contributions on the benefits of {taxYear}.",
      },
      extraWeekPayday: {
        title: "An extra payday in {taxYear}",
        body: "The {freq} payday of {payDate} falls after week 52, and is taxed on a week 1 basis.",
      },
      ageCategoryUpcoming: {
        title: "{employee} turns {age} on {date}",
        body: "The NI category will need to change from {from} to {to}.",
      },
      ageCategoryChange: {
        title: "Change the NI category of {employee}",
        body: "They turned {age} on {date}. Change the category from {from} to {to}.",
      },
      statePensionCheck: {
        title: "{employee} has reached State Pension age",
        body: "The NI category is still {category}. Check their proof of age and change it.",
      },
      statutoryEnding: {
        title: "{type} is ending for {employee}",
        body: "It is paid until {date}.",
      },
      leaverNoP45: {
        title: "{employee} needs a P45",
        body: "They left on {date}, and no P45 has been issued. It can be made after their last pay run.",
      },
      notPaidRecently: {
        title: "{employee} hasn't been paid recently",
        body: "HMRC knows of no payment to them since {date}. If one is missing, make or send its pay run now. Otherwise mark them as paid irregularly, or as a leaver.",
      },
      emergencyCode: {
        title: "{employee} still has the tax code {taxCode}",
        body: "It is often temporary. Check whether HMRC has sent a new one. If not, the employee can ask HMRC whether it is right.",
      },
      missingDob: {
        title: "{employee} has no date of birth",
        body: "HMRC needs it on the FPS, and it decides the NI category.",
      },
      missingNino: {
        title: "{employee} has no National Insurance number",
        body: "Add it as soon as you have it.",
      },
      aeAssess: {
        title: "Assess {employee} for a workplace pension",
        body: "Their 22nd birthday is on {date}, so automatic enrolment may apply.",
      },
      noteReminder: { title: "Reminder: {title}", body: "Your note is set for {at}." },
      eventReminder: { title: "Event: {title}", body: "It is set for {at}." },
      taskDueTomorrow: { title: "Task due soon: {title}", body: "It is due on {due}." },
      taskOverdue: { title: "Task overdue: {title}", body: "It was due on {due}." },
      transferIncoming: {
        title: "{officeName} wants to transfer a company to you",
        body: "Accept or reject transfer {ref}.",
      },
      transferNeedsApproval: {
        title: "{officeName} asks to take over {companyName}",
        body: "Answer transfer {ref} by {dueDate}.",
      },
      transferDraft: {
        title: "A transfer of {companyName} was drafted",
        body: "A team member prepared transfer {ref}. Review it and submit it.",
      },
      transferAccepted: {
        title: "{officeName} agreed to the transfer",
        body: "Open transfer {ref} to see where it stands.",
      },
      transferBlocked: {
        title: "Transfer {ref} can't be completed yet",
        body: "Open it to see what must be finished first.",
      },
      transferRejected: {
        title: "Transfer {ref} was rejected",
        body: "The company stays with its current agent.",
      },
      transferCancelled: {
        title: "Transfer {ref} was cancelled",
        body: "The company stays with its current agent.",
      },
      transferExpired: {
        title: "Transfer {ref} has expired",
        body: "It wasn't completed in time.",
      },
      transferReminder: {
        title: "Transfer {ref} is waiting for you",
        body: "Answer it by {dueDate}.",
      },
      transferCompletedOut: {
        title: "{companyName} has moved to {officeName}",
        body: "Transfer {ref} is complete.",
      },
      transferCompletedIn: {
        title: "{companyName} is now your client",
        body: "Transfer {ref} from {officeName} is complete.",
      },
      transferRevertRequested: {
        title: "{officeName} asks to undo a transfer",
        body: "Open transfer {ref} to answer.",
      },
      transferReverted: {
        title: "Transfer {ref} was undone",
        body: "The company is back with its previous agent.",
      },
      transferDirectorApproved: {
        title: "The director approved transfer {ref}",
        body: "Open it to see the next step.",
      },
      transferDirectorStarted: {
        title: "The director of {companyName} started a transfer",
        body: "The other agent is {officeName}. Answer transfer {ref} by {dueDate}.",
      },
      transferAdminReview: {
        title: "Quorvex is reviewing transfer {ref}",
        body: "It waits until the review is over.",
      },
      supportReply: { title: "Support answered ticket {ticketNo}", body: "{subject}" },
      taskAssigned: { title: "{author} assigned you a task", body: "{title}" },
      taskMention: { title: "{author} mentioned you in {title}", body: "{text}" },
      company_disabled_by_team: {
        title: "{companyName} was deactivated",
        body: "{memberEmail} made this change.",
      },
      company_enabled_by_team: {
        title: "{companyName} was activated again",
        body: "{memberEmail} made this change.",
      },
      employee_delete_request: {
        title: "Request to remove {employeeName}",
        body: "{memberEmail} asks for your approval.",
      },
      employee_delete_approved: {
        title: "{employeeName} was removed",
        body: "The account owner approved your request.",
      },
      employee_delete_rejected: {
        title: "{employeeName} was not removed",
        body: "The account owner rejected your request.",
      },
      request: {
        new: { title: "{kind}: new request {ref}", body: "It was sent from the phone app." },
        reply: {
          title: "New message on request {ref}",
          body: "The client replied from the phone app.",
        },
        withdrawn: { title: "Request {ref} was withdrawn", body: "Nothing more needs to be done." },
        reopened: {
          title: "Request {ref} was reopened",
          body: "The client needs more help with it.",
        },
        reminder: {
          title: "{kind}: request {ref} is still waiting",
          body: "The client hasn't had an answer yet.",
        },
      },
      mobile: {
        viewer_invited: {
          title: "A viewer was invited",
          body: "The company's owner invited someone to see it in the phone app.",
        },
      },
    } as const satisfies TextsOf<NotificationCode>,
  },
  employees: {
    deleteRequest: {
      approved: "The employee was removed",
      rejected: "The request was rejected",
      decisionError: "The decision couldn't be saved",
      hmrcKnownTitle: "HMRC knows this employee",
      removeAnyway: "Remove anyway",
    },
  },
} as const;
