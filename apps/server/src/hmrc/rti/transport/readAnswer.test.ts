/*
 * Feeds `readAnswer` well-formed, sloppy and broken XML and checks which fields survive, then
 * checks that `_maskXml` hides the contents of Value elements. Very long repeated fragments guard
 * both functions against slow parsing and slow pattern matching.
 */
import { expect, test } from "vitest";
import { _maskXml, readAnswer } from "./readAnswer.ts";

test("parsing ignores prefix, case and quote style", () => {
  const answer = readAnswer(`<?xml version="1.0"?><g:GovTalkMessage>
    <g:Qualifier> Response </g:Qualifier><g:CorrelationID></g:CorrelationID>
    <g:ResponseEndPoint pollinterval='25'>https://a.example/poll?a=1&amp;b=2</g:ResponseEndPoint>
  </g:GovTalkMessage>`);
  expect(answer).toMatchObject({
    qualifier: "response",
    correlationId: null,
    pollUrl: "https://a.example/poll?a=1&b=2",
    pollInterval: 25,
  });
  // An unquoted attribute isn't well-formed XML, but the parser's errors are ignored and the value
  // is still read.
  expect(readAnswer("<ResponseEndPoint PollInterval=10>x</ResponseEndPoint>").pollInterval).toBe(
    10,
  );
  // Only digits count: "1m" gives null, not 1.
  expect(readAnswer("<ResponseEndPoint PollInterval='1m'/>").pollInterval).toBeNull();
});

test("errors come in their order, each with its own first values", () => {
  // The second Text is dropped because a field keeps its first value. The empty Number stays null,
  // and ErrorText between the errors doesn't become an error itself.
  const { errors, errorText } = readAnswer(`<a>
    <Error><Number>7801</Number><Text><![CDATA[a < b]]></Text><Text>no</Text></Error>
    <ErrorText>not one</ErrorText>
    <x:Error><x:Number/><x:RaisedBy>ChRIS</x:RaisedBy></x:Error></a>`);
  const nothing = { raisedBy: null, number: null, type: null, text: null, location: null };
  expect(errors).toEqual([
    { ...nothing, number: "7801", text: "a < b" },
    { ...nothing, raisedBy: "ChRIS" },
  ]);
  // The first error's text wins over the separate ErrorText, which is used only when there are no
  // errors.
  expect(errorText).toBe("a < b");
  expect(readAnswer("<a><ErrorText>alone</ErrorText></a>")).toMatchObject({
    errors: [],
    errorText: "alone",
  });
});

test("input that isn't XML gives an empty result, however long it is", () => {
  const empty = { qualifier: null, correlationId: null, pollUrl: null, errors: [] };
  for (const text of ["", "Bad gateway", '{"code":"A"}', "<html><p>x<br></p>", "<", "<a &&& b"]) {
    expect(readAnswer(text)).toMatchObject(empty);
  }
  for (const piece of ["<Error", "<Error ", "<a:", "<Error><", "&amp;<a b="]) {
    expect(readAnswer(piece.repeat(20_000))).toMatchObject({
      qualifier: null,
      correlationId: null,
    });
  }
  // The input is so long that a quadratic algorithm would exceed the test timeout.
  expect(_maskXml("<Value".repeat(1_000_000))).toContain("<Value");
});

test("a message in the log has no password", () => {
  // The last Value is never closed, as in a truncated reply, so the mask has to run to the end of
  // the text.
  const xml = `<Value>a</Value><v:Value x="1"><![CDATA[b]]></v:Value><Value>${"c".repeat(900)}`;
  expect(_maskXml(xml)).toBe('<Value>****</Value><v:Value x="1">****</v:Value><Value>****');
  expect(_maskXml({})).toBe("");
});
