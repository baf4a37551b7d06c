import { Types } from "mongoose";
import type { PermissionKey } from "@quorvex/contracts/phoneAccess";
import type { StarterPayload } from "@quorvex/contracts/requestPayloads";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestMobileApi, type TestMobileApi } from "../../../../test/mobileApi.ts";
import { makeCompany, makeUser } from "../../../../test/people.ts";
import { makeLink, makeRequest, switchAppsOn } from "../../../../test/phone.ts";

let api: TestMobileApi;
beforeAll(async () => {
  api = await startTestMobileApi();
});
afterAll(() => api.stop());

test("a P45 opens only for whoever may see a request's amounts, and for its sender", async () => {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  async function viewer(...permissions: PermissionKey[]) {
    const { account, phone } = await api.signedIn();
    const link = await makeLink({
      accountId: account._id,
      companyId: company._id,
      role: "viewer",
      permissions: ["act.staffChanges", ...permissions],
    });
    return { phone, linkId: String(link._id) };
  }
  const sender = await viewer();
  async function upload(name: string) {
    const { linkId, phone } = sender;
    const file = { linkId, name, mime: "application/pdf", size: 4 };
    const { fileId = "", uploadUrl = "" } = await phone.data(
      "POST /requests/uploads/presign",
      file,
    );
    const headers = { "content-type": file.mime };
    await fetch(uploadUrl, { method: "PUT", headers, body: "%PDF" });
    await phone.data(`POST /requests/uploads/${fileId}/complete`, { linkId });
    return { fileId: new Types.ObjectId(fileId), name, size: 4, mime: file.mime };
  }
  const [p45, passport] = [await upload("p45.pdf"), await upload("passport.pdf")];
  const payload = { p45FileId: String(p45.fileId).toUpperCase() } as StarterPayload;
  const { _id } = await makeRequest(company, {
    kind: "starter",
    payload,
    attachments: [passport],
    // Also a reply can hold it.
    thread: [
      {
        _id: new Types.ObjectId(),
        authorKind: "client",
        text: "",
        at: new Date(),
        attachments: [p45],
      },
    ],
  });

  const open = ({ phone, linkId }: typeof sender, { fileId }: typeof p45) =>
    phone.outcome(
      `GET /requests/${String(_id)}/attachments/${String(fileId)}/url?linkId=${linkId}`,
    );
  const other = await viewer();
  expect([
    await open(other, p45),
    await open(other, passport),
    await open(await viewer("view.requestAmounts"), p45),
    await open(sender, p45),
  ]).toEqual(["403 MOBILE_PERMISSION_DENIED", "200", "200", "200"]);
});
