import { expect, test } from "vitest";
import { savedIn } from "../../../test/savedIn.ts";
import { decodeText } from "./decodeText.ts";

test.each([
  ["windows-1250", "Imię;Nazwisko\nPaweł;Wiśniewski\nJosé;Kamiński"],
  ["windows-1250", "Forename,Surname\nŁukasz,Nowak"],
  ["windows-1250", "Anna,Zielińska"],
  ["windows-1250", "Luka,Kovačić\nJan,Dvořák"],
  ["windows-1254", "Adı;Soyadı;Doğum tarihi;Maaş\nAyşe;Yıldırım;1/2/1990;£2.450,00"],
  ["windows-1254", "Name,Pay\nİbrahim Öztürk,£12.71\nGül Şahin,£13"],
  ["windows-1252", "Name,Salary (£pa),£Annual\nSiân O’Brien,£28,500"],
  ["windows-1252", "José Muñoz\nFrançois Lebœuf\nSøren Kjær\nJoão Simões\nJürgen Groß"],
  ["windows-1252", "Petr Novotný\nÞórður Guðmundsson\nNguyen Lý"],
  ["windows-1252", "Office – 20 m² at 5½%, £12"],
])("a file saved in %s keeps its letters: %j", (codePage, text) => {
  expect(decodeText(savedIn(codePage, text))).toEqual({ text, encoding: codePage });
});
