/**
 * Loads every record that the phone's processes write. Their database user may create neither collections nor
 * indexes, so the seed imports this file and creates them.
 */
import "../accounts/loginAttempts.ts";
import "../core/emailOutbox.ts";
import "../core/logs.ts";
import "../core/notifications.ts";
import "../core/rateLimitHits.ts";
import "../office/chatConversations.ts";
import "../office/chatMessageLogs.ts";
import "../office/chatMessages.ts";
import "../office/chatReads.ts";
import "../workforce/timesheetImportEmployees.ts";
import "./mobileAccounts.ts";
import "./mobileDevices.ts";
import "./mobileDiscoveredAttempts.ts";
import "./mobileInvites.ts";
import "./mobileLinks.ts";
import "./mobileNotifications.ts";
import "./mobileOtps.ts";
import "./mobilePushLogs.ts";
import "./payslipPublications.ts";
import "./serviceRequests.ts";
