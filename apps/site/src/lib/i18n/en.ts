export const en = {
  brand: "Quorvex",
  skipToContent: "Skip to the document",
  themeLight: "Light theme",
  themeDark: "Dark theme",
  themeSystem: "System theme",
  backToHome: "Go to the Quorvex website",
  getHelp: "Get help",

  landingTitle: "Your payroll documents, shared securely",
  landingDescription:
    "This is where payslips, P45s, P60s and other documents shared through Quorvex open. Only the person who can answer a link’s security question can read it.",
  landingHint: "To see a document, open the link in the email or message that you were sent.",
  landingMetaTitle: "Quorvex documents",

  secureDocTitle: "Secure document",
  docTypeLabels: {
    contract: "Contract",
    payslip: "Payslip",
    invoice: "Invoice",
    offer: "Offer",
    p60: "P60",
    p45: "P45",
    document: "Document",
  },
  download: "Download",
  downloadPdf: "PDF",
  downloadDocx: "Word",
  downloadHtml: "Web page",
  print: "Print",
  company: "Company: {name}",
  sharedOn: "Shared on {date}",
  viewCount: "Views: {count}",
  expiresOn: "Expires on {date}",
  footerNotice: "© {year} Quorvex. This document is confidential and meant for its recipient only.",

  unlock: {
    title: "Confirm it’s you",
    description: "This document is protected. Answer one question to open it.",
    descriptionEmployee:
      "This document is protected. To open it, enter a detail that your employer holds about you.",
    descriptionCompany:
      "This document is protected. To open it, enter the detail that the sender chose.",
    niTab: "NI number",
    dobTab: "Date of birth",
    niLabel: "National Insurance number",
    niHint: "It’s on your payslip or P60. For example, QQ\u00a012\u00a034\u00a056\u00a0C.",
    dobLabel: "Your date of birth",
    dobDay: "Day",
    dobMonth: "Month",
    dobYear: "Year",
    dobInvalid: "Enter a real date, for example 27 3 1990.",
    companyNumberLabel: "Company number",
    companyNumberHint: "The 8 characters issued by Companies House. For example, 01234567.",
    utrLabel: "Unique Taxpayer Reference (UTR)",
    utrHint: "The company’s 10-digit reference. It’s on letters from HMRC.",
    codeLabel: "Access code",
    codeHint: "The sender gave you this code separately from the link.",
    submit: "Open the document",
    submitting: "Checking…",
    unlocked: "Thank you. Opening the document…",
    privacyNote:
      "Your answer is only used to open this link. The link stays open in this browser for up to an hour.",
    errorWrong: "That doesn’t match our records. Tries left: {remaining}.",
    errorLocked: "Too many wrong answers. This link is locked until {time}.",
    errorRateLimited: "Too many attempts from your connection. Wait a few minutes and try again.",
    errorNoMethod:
      "We don’t hold the details needed to confirm who you are. Ask the sender to update your record and share the document again.",
    errorCookies:
      "Your browser blocks cookies, so this document can’t open. Allow cookies for this site in your browser’s settings, then reload this page.",
    errorGeneric: "We couldn’t check your answer. Please try again.",
  },

  fileReady: {
    title: "Your file is ready",
    description: "This file was shared with you securely through Quorvex.",
    download: "Download the file",
  },

  mobileApp: {
    openHint: "Already have the app? Open this link again on your phone, straight from the email.",
    getTheApp: "Get the app",
    appStore: "App Store",
    googlePlay: "Google Play",
    invite: {
      title: "You’re invited to the Quorvex app",
      description:
        "See your payslips and tax documents, and keep in touch with your payroll office, from your phone.",
      hint: "Install the app, then tap the link in your invitation again to accept it.",
    },
    reset: {
      title: "Reset your password in the app",
      description: "This link opens in the Quorvex phone app, where you can choose a new password.",
      emailWarning:
        "Quorvex will never ask for your password by email. If you didn’t ask for a reset, ignore the message.",
    },
    deleteAccount: {
      title: "Delete your account",
      intro: "You can delete your Quorvex app account at any time. This can’t be undone.",
      inAppTitle: "In the app",
      inAppText:
        "Open your profile, go to “My data”, choose to delete your account and confirm that it’s you. The account is deleted at once. You can ask for a copy of your data there first.",
      emailTitle: "By email",
      emailText:
        "If you can’t sign in, write to {email} from your account’s email address and ask us to delete it.",
      dataTitle: "What happens to your data",
      dataText:
        "We remove your email address, phone number, password, two-step verification, preferences and notifications. Your devices are signed out, your links to employers end and your open requests are withdrawn. Chat messages that you sent and closed requests stay with the payroll office. Your employer keeps its payroll records, including your payslips, as the law requires.",
    },
    support: {
      title: "Quorvex app support",
      intro:
        "Help with the Quorvex phone app. For questions about your pay or tax, ask your employer or payroll office.",
      contactTitle: "Contact us",
      contactText:
        "Write to {email} and tell us what happened. Never send us your password or a sign-in code.",
      faqTitle: "Common questions",
      faq: {
        signIn: {
          q: "I can’t sign in. What should I do?",
          a: "Use the email address that you registered with. If you’ve forgotten your password, ask for a reset on the sign-in screen and open the link on your phone. If a code doesn’t arrive, look in your spam folder.",
        },
        lock: {
          q: "Why does the app lock itself?",
          a: "The lock keeps your pay private when somebody else holds your phone. Unlock it with your PIN, face or fingerprint. If you can’t, sign out and sign in again with your password.",
        },
        invite: {
          q: "My invitation doesn’t work.",
          a: "Install the app first, then open the link on the same phone. An invitation works once and for a limited time. If yours has run out, ask your employer or payroll office for a new one.",
        },
        delete: {
          q: "How do I delete my account?",
          a: "Delete it from your profile in the app, or write to us from your account’s email address. Your employer’s payroll records are not affected.",
        },
      },
      legalTitle: "Legal",
      privacy: "Privacy notice",
      terms: "Terms of use",
    },
  },

  errors: {
    expired: {
      title: "This link has expired",
      description: "Ask the person who sent it to share the document again.",
    },
    "not-found": {
      title: "We can’t find this document",
      description:
        "The link may be incomplete, or the sender may have withdrawn it. Check that you have the whole address, or ask for a new link.",
    },
    "type-mismatch": {
      title: "This address doesn’t match the document",
      description: "Open the link exactly as you received it, without changing it.",
    },
    revoked: {
      title: "This link was withdrawn",
      description: "The sender has stopped sharing this document. Ask them if you still need it.",
    },
    "rate-limited": {
      title: "Too many requests",
      description: "Wait a few minutes, then open your link again.",
    },
    "server-error": {
      title: "Something went wrong",
      description: "The problem is on our side. Open your link again in a few minutes.",
    },
  },
};
