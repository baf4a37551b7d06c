/*
 * Lists the states of the support pages to stop at, each with a route and, where needed, a role, a
 * step to take or a function that prepares data. Those functions return the id of the ticket they
 * made, for the :id in the route.
 */
import type { TicketAttachment } from "@quorvex/contracts/supportTicket";
import { storeTicket } from "@quorvex/server/test/casework";
import { withFixtures } from "../../../test/cases.ts";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

/**
 * Plays a whole exchange through the API: question, answer, internal note, reply. The customer's
 * reply comes last, so the ticket ends on a message that awaits an answer, and both the
 * conversation and the notes have content.
 */
async function answered({ system, admins }: Panel) {
  const { api: customer } = await system.signIn();
  const { data } = await customer.call<{ data: { _id: string } }>("POST", "/support/tickets", {
    subject: "HMRC rejected our October FPS",
    description: "It came back with error 1046 this morning.\nPayday is on Wednesday.",
    category: "rti_fps",
    priority: "high",
  });
  const ticket = `/support/tickets/${data._id}`;
  const message = "1046 means that HMRC didn't accept the Gateway password. Has it changed lately?";
  await admins.call("POST", `${ticket}/replies`, { message }, "admin");
  await admins.call("POST", `${ticket}/notes`, { text: "Their password was reset last week." });
  await customer.call("POST", `${ticket}/reply`, {
    message: "It has. Where do I enter the new one?",
  });
  return { id: data._id };
}

/** A closed ticket with a file, of an account that no longer exists. */
async function orphaned(panel: Panel) {
  // The size reads as "2.5 MB". Only name and size are given; the cast stands in for the other
  // fields of the type.
  const attachments = [{ name: "payslip.pdf", size: 2_621_440 } as TicketAttachment<never>];
  const fields = {
    ticketNo: "TKT-2026-0007",
    ownerName: "Lee Shaw",
    ownerEmail: "lee@shaw.example",
  };
  // Stored directly, since a ticket opened through the API would belong to a customer who can sign
  // in.
  const id = await withFixtures(panel, () =>
    storeTicket({ ...fields, status: "closed", attachments, replies: [] }),
  );
  return { id };
}

export const stops: Stop[] = [
  { name: "closed-viewer", route: "/support/:id", prepare: orphaned, as: "viewer" },
  { name: "ticket", route: "/support/:id", prepare: answered },
  { name: "list", route: "/support", prepare: answered },
  {
    name: "no-match",
    route: "/support",
    act: (tab) => tab.choose("Priority", "Low"),
  },
];
