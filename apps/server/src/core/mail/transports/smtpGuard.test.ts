import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { loadTestSettings } from "../../../../test/settings.ts";
import { isPrivateAddress } from "./privateAddress.ts";
import { mapSmtpError } from "./smtpErrors.ts";
import { allowedPorts, checkHost, resolvePublic } from "./smtpGuard.ts";

beforeEach(() => void loadTestSettings());

const resolveTo = (...addresses: string[]) =>
  resolvePublic("mail.example.com", () => Promise.resolve(addresses));

test("normalises a host name", () => {
  expect(checkHost(" Mail.Example.COM. ")).toEqual({ ok: true, host: "mail.example.com" });
});

// The last two cases sit one past a limit: a label of 64 characters where 63 are allowed, and a
// name of 126 × 2 + 2 = 254 where 253 are.
test.each([
  ..."127.0.0.1 ::1 [::1] 0x7f.1 localhost mail a_b.example -a.example a-.example a..b".split(" "),
  "",
  `${"a".repeat(64)}.example`,
  `${"a.".repeat(126)}bc`,
])("refuses the host %j", (host) => {
  expect(checkHost(host).ok).toBe(false);
});

test.each([
  ..."169.254.169.254 100.64.0.1 198.19.255.255 255.255.255.255 172.31.0.1 0.0.0.0".split(" "),
  ...":: ::1 ::11.0.0.1 64:ff9b:1::1 fe80::1%eth0 fd00::1 fec0::1 ff02::1 2001:db8::1".split(" "),
  ..."::ffff:10.0.0.1 64:ff9b::a00:1 ::ffff:0:a00:1 2002:a00:1:: 2002:a9fe:a9fe::1".split(" "),
  ..."1:2:3 1::2::3 mail.example.com".split(" "),
])("%s is not public", (address) => {
  expect(isPrivateAddress(address)).toBe(true);
});

test.each([
  ..."198.20.0.1 11.0.0.1 172.32.0.1 2a00:1450::1".split(" "),
  ..."::ffff:11.0.0.1 64:ff9b::b00:1 ::ffff:0:b00:1 2002:b00:1::".split(" "),
])("%s is public", (address) => {
  expect(isPrivateAddress(address)).toBe(false);
});

test("a name is approved only when all its addresses are public, and IPv4 is preferred", async () => {
  expect(await resolveTo("2a00:1450::1", "11.0.0.1")).toBe("11.0.0.1");
  await expect(resolveTo("11.0.0.1", "10.0.0.1")).rejects.toThrow("private");
  await expect(resolveTo()).rejects.toMatchObject({ code: "SMTP_DNS" });
});

test("a lookup that never ends is a DNS failure", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // The `catch` is attached before the clock moves, so the rejection is already handled when the
  // time limit fires.
  const outcome = resolvePublic("a.example", () => new Promise(() => {})).catch((e: unknown) => e);
  await vi.runAllTimersAsync();
  expect(await outcome).toMatchObject({ code: "SMTP_DNS" });
});

test("the test switches work in test mode only, and for loopback only", async () => {
  const switches = {
    MAIL_SMTP_ALLOW_LOOPBACK_FOR_TESTS: "1",
    MAIL_SMTP_TEST_PORTS: "2526,70000,x",
  };
  // Of the three test ports, 70000 is out of range and "x" is no number, so only 2526 is added.
  loadTestSettings(switches);
  expect(allowedPorts()).toEqual([465, 587, 2525, 25, 2526]);
  expect(await resolveTo("::1", "127.0.0.1")).toBe("127.0.0.1");
  await expect(resolveTo("10.0.0.1")).rejects.toThrow("private");

  loadTestSettings({ ...switches, NODE_ENV: "production" });
  expect(allowedPorts()).toEqual([465, 587, 2525, 25]);
  expect(checkHost("localhost").ok).toBe(false);
  await expect(resolveTo("127.0.0.1")).rejects.toThrow("private");
});

// Several rows match two rules and so fix their order: "STARTTLS" must not turn a failed login
// into a TLS error, nor "tassle" a refused recipient.
test.each([
  [{ code: "SMTP_PRIVATE_ADDRESS" }, "SMTP_PRIVATE_ADDRESS"],
  [{ code: "EAUTH", message: "Must issue STARTTLS first" }, "SMTP_AUTH"],
  [{ code: "EENVELOPE", command: "RCPT TO", message: "tassle@a.example" }, "SMTP_REJECTED"],
  [{ code: "EENVELOPE", command: "MAIL FROM", message: "timeout@a.example" }, "SMTP_FROM_REJECTED"],
  [{ code: "ESOCKET", message: "Connection timed out" }, "SMTP_TIMEOUT"],
  [{ code: "ESOCKET", message: "self-signed certificate" }, "SMTP_TLS"],
  [{ code: "ENOTFOUND" }, "SMTP_DNS"],
  [{ code: "EPROTOCOL", command: "data" }, "SMTP_REJECTED"],
  [{ code: "ESOCKET", command: "CONN", message: "ECONNREFUSED" }, "SMTP_CONNECT"],
])("the client error %j is %s", (error, code) => {
  expect(mapSmtpError(error)).toBe(code);
});
