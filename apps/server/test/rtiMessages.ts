/**
 * RTI messages typed by hand, one valid FPS and EPS for each tax year, so that the schema sets are tested on
 * more than what the system itself writes. People and references are made up.
 */

const YEARS = {
  "25-26": { periodEnd: "2026-04-05", version: 1, payday: "2025-10-31" },
  "26-27": { periodEnd: "2027-04-05", version: 1, payday: "2026-10-30" },
  "27-28": { periodEnd: "2028-04-05", version: 2, payday: "2027-10-29" },
} as const;

/**
 * The key is also the text that goes into the namespace and into RelatedTaxYear, so a new year
 * must be written in the same form, such as "28-29".
 */
export type MessageYear = keyof typeof YEARS;
/**
 * Object.keys is typed as string[], hence the cast. The keys come in the order in which YEARS
 * lists them, the oldest year first.
 */
export const MESSAGE_YEARS = Object.keys(YEARS) as MessageYear[];

/**
 * A day on which every year's messages are valid: the next tax month begins the period of inactivity, and HMRC
 * still takes the recovered amounts, which for months 1 to 11 it does for a few weeks only.
 */
export const MESSAGE_DAY = "2027-10-30";

/** They stand in the envelope and in the IRheader. */
export const EMPLOYER_KEYS = `<Keys>
      <Key Type="TaxOfficeNumber">123</Key>
      <Key Type="TaxOfficeReference">A246</Key>
    </Keys>`;

/**
 * The key is the name of the body's element, and it also stands in the namespace. The value is the
 * message class in the envelope's header. Taking both from one key keeps the header and the body
 * of a message in agreement.
 */
const MESSAGE_CLASS = {
  FullPaymentSubmission: "HMRC-PAYE-RTI-FPS-TIL",
  EmployerPaymentSummary: "HMRC-PAYE-RTI-EPS-TIL",
} as const;

/**
 * Wraps a submission in the GovTalk envelope and the IRenvelope. `parties` goes into the IRheader
 * between PeriodEnd and DefaultCurrency, and `submission` into the element that `element` names.
 * Both are inserted as they are, without escaping, so the caller's text must already be valid XML,
 * with &amp; for an ampersand.
 */
function envelope(
  year: MessageYear,
  element: keyof typeof MESSAGE_CLASS,
  parties: string,
  submission: string,
): string {
  // The namespace needs the schema version as well as the year, because the version differs
  // between years: an FPS of 27-28 gets a namespace that ends in FullPaymentSubmission/27-28/2,
  // and one of 26-27 ends in 26-27/1. `periodEnd` is the 5 April on which the tax year ends.
  const { periodEnd, version } = YEARS[year];
  // The XML declaration must be the very first characters of the document, so nothing may stand
  // between the backtick and it. The transaction ID, the timestamp and the IRmark are the same for
  // all arguments: the mark isn't computed from the body, and changing the body doesn't change it.
  return `<?xml version="1.0" encoding="UTF-8"?>
<GovTalkMessage xmlns="http://www.govtalk.gov.uk/CM/envelope">
  <EnvelopeVersion>2.0</EnvelopeVersion>
  <Header>
    <MessageDetails>
      <Class>${MESSAGE_CLASS[element]}</Class>
      <Qualifier>request</Qualifier>
      <Function>submit</Function>
      <TransactionID>0123456789ABCDEF0123456789ABCDEF</TransactionID>
      <CorrelationID></CorrelationID>
      <Transformation>XML</Transformation>
      <GatewayTest>1</GatewayTest>
    </MessageDetails>
    <SenderDetails>
      <IDAuthentication>
        <SenderID>ISV000</SenderID>
        <Authentication>
          <Method>clear</Method>
          <Role>principal</Role>
          <Value>secret</Value>
        </Authentication>
      </IDAuthentication>
    </SenderDetails>
  </Header>
  <GovTalkDetails>
    ${EMPLOYER_KEYS}
    <TargetDetails><Organisation>IR</Organisation></TargetDetails>
    <ChannelRouting>
      <Channel><URI>0000</URI><Product>Test</Product><Version>1.0</Version></Channel>
      <Timestamp>2026-10-30T09:00:00</Timestamp>
    </ChannelRouting>
  </GovTalkDetails>
  <Body>
    <IRenvelope xmlns="http://www.govtalk.gov.uk/taxation/PAYE/RTI/${element}/${year}/${version}">
      <IRheader>
        ${EMPLOYER_KEYS}
        <PeriodEnd>${periodEnd}</PeriodEnd>
        ${parties}
        <DefaultCurrency>GBP</DefaultCurrency>
        <IRmark Type="generic">Em6rfCIfJlCXoyVn0r6MVf0oqnk=</IRmark>
        <Sender>Agent</Sender>
      </IRheader>
      <${element}>
        ${submission}
      </${element}>
    </IRenvelope>
  </Body>
</GovTalkMessage>
`;
}

/**
 * Both kinds of message carry this agent: the EPS as its only party, the FPS after the principal.
 * The ampersand is escaped by hand, since envelope inserts the text as it stands. The apostrophe
 * in the surname needs no escape in element text.
 */
const AGENT = `<Agent>
          <AgentID>AG-12345</AgentID>
          <Company>Ledger &amp; Sons (Leeds)</Company>
          <Address>
            <Line>1 Agent Street, Suite #2</Line>
            <PostCode>LS1 4AB</PostCode>
            <Country>GB</Country>
          </Address>
          <Contact>
            <Name><Ttl>Ms</Ttl><Fore>Mary-Ann</Fore><Sur>O'Neil</Sur></Name>
            <Email Type="work" Preferred="yes">mary@example.com</Email>
            <Telephone Type="work" Mobile="no" Preferred="yes">
              <Number>0113 496 0000</Number>
            </Telephone>
          </Contact>
        </Agent>`;

/**
 * Only the FPS has a principal. fpsMessage joins it in front of AGENT, and the order matters,
 * because the header's elements come in a fixed sequence.
 */
const PRINCIPAL = `<Principal>
          <Contact>
            <Name><Fore>Ada</Fore><Sur>Byron</Sur></Name>
            <Email Type="work" Preferred="yes">ada@example.com</Email>
          </Contact>
        </Principal>`;

/**
 * Items on bereavement pay in Northern Ireland, which fpsMessage puts between SPBPYTD and SNCPYTD
 * for every year but 25-26. epsMessage makes the same distinction for its own Northern Ireland
 * amounts.
 */
const BEREAVEMENT = `<SPBPNIREYTD>187.18</SPBPNIREYTD>
              <MiscarriageNIRE>no</MiscarriageNIRE>
              <EmployeeWorkplacePostcodeNIRE>BT1 1AA</EmployeeWorkplacePostcodeNIRE>`;

/**
 * Only 27-28 has this block, and its dates lie in that tax year. The amounts agree with each
 * other: the car's 4200.00 a year is 350.00 a month, its fuel's 3900.00 is 325.00, and the medical
 * cover's 1200.00 is 100.00. Each year-to-date figure is seven months of the monthly one, such as
 * 7 x 350.00 = 2450.00, as the payment is of month 7. Class 1A is 15% of the month's total: 0.15 x
 * 1160.00 = 174.00.
 */
const BENEFITS = `<Benefits>
                <Cars>
                  <Car>
                    <Make>Make and model</Make>
                    <FirstRegd>2025-03-01</FirstRegd>
                    <CO2>45</CO2>
                    <ZeroEmissionsMileage>38</ZeroEmissionsMileage>
                    <Fuel>A</Fuel>
                    <ID>CAR01</ID>
                    <Amendment>no</Amendment>
                    <Price>30000.00</Price>
                    <PriceOfAccs>500.00</PriceOfAccs>
                    <CapContribn>1000.00</CapContribn>
                    <PrivUseContribn>120.00</PrivUseContribn>
                    <AvailFrom>2027-04-06</AvailFrom>
                    <CashEquiv>4200.00</CashEquiv>
                    <AvailTo>2027-12-31</AvailTo>
                    <EngineSize>1498</EngineSize>
                    <FreeFuel>
                      <Provided>2027-04-06</Provided>
                      <CashEquiv>3900.00</CashEquiv>
                      <Withdrawn>2027-09-30</Withdrawn>
                    </FreeFuel>
                  </Car>
                  <CashEquiv>350.00</CashEquiv>
                  <CashEquivYTD>2450.00</CashEquivYTD>
                  <CashEquivFuel>325.00</CashEquivFuel>
                  <CashEquivFuelYTD>2275.00</CashEquivFuelYTD>
                </Cars>
                <Vans>
                  <CashEquiv>335.00</CashEquiv>
                  <CashEquivYTD>2345.00</CashEquivYTD>
                </Vans>
                <PrivateMedical>
                  <CostToEmployer>1200.00</CostToEmployer>
                  <CashEquiv>100.00</CashEquiv>
                  <CashEquivYTD>700.00</CashEquivYTD>
                </PrivateMedical>
                <OtherNonMandatedPBiKs>50.00</OtherNonMandatedPBiKs>
                <OtherNonMandatedPBiKsYTD>350.00</OtherNonMandatedPBiKsYTD>
                <Class1ANICs>174.00</Class1ANICs>
                <Class1ANICsYTD>1218.00</Class1ANICsYTD>
              </Benefits>`;

/** A new starter with most items; a leaving director who also draws a pension here; and a firm that is paid. */
export function fpsMessage(year: MessageYear): string {
  // This one date serves as start date, payment date and leaving date, so all of them fall in the
  // message's own tax year. In each year it lies between 6 October and 5 November, which is tax
  // month 7.
  const { payday } = YEARS[year];
  // Change amounts together, as they add up. For letter A, 559.00 + 489.00 + 1952.00 makes the
  // 3000.00 of earnings, and 8% of 1952.00 is the employee's 156.16. The month's benefits are 350
  // + 325 + 335 + 100 + 50 = 1160.00, and seven months give 8120.00. These two totals stand in
  // every year, though BENEFITS itself goes only into 27-28. A block that a year doesn't have
  // becomes an empty string, which leaves just white space between elements. Everything else is
  // the same for all years except the payday and the tax year.
  return envelope(
    year,
    "FullPaymentSubmission",
    PRINCIPAL + AGENT,
    `<EmpRefs>
          <OfficeNo>123</OfficeNo>
          <PayeRef>A246</PayeRef>
          <AORef>123PA00045678</AORef>
          <COTAXRef>2234567890</COTAXRef>
        </EmpRefs>
        <RelatedTaxYear>${year}</RelatedTaxYear>
        <Employee>
          <EmployeeDetails>
            <NINO>AB123456C</NINO>
            <Name><Ttl>Mrs</Ttl><Fore>Grace</Fore><Fore>Ann</Fore><Sur>Hill-O'Dea</Sur></Name>
            <Address>
              <Line>12 HIGH STREET</Line>
              <Line>LEEDS</Line>
              <UKPostcode>LS6 2AB</UKPostcode>
            </Address>
            <BirthDate>1990-02-28</BirthDate>
            <Gender>F</Gender>
            <PassportNumber>123456789</PassportNumber>
            <PartnerDetails>
              <NINO>PX654321 </NINO>
              <Name><Fore>John</Fore><Sur>Hill</Sur></Name>
            </PartnerDetails>
          </EmployeeDetails>
          <Employment>
            <Starter>
              <StartDate>${payday}</StartDate>
              <StartDec>B</StartDec>
              <StudentLoan>yes</StudentLoan>
              <PostgradLoan>yes</PostgradLoan>
            </Starter>
            <PayId>E-1001</PayId>
            <PayIdChgd>
              <PayrollIdChangedIndicator>yes</PayrollIdChangedIndicator>
              <OldPayrollId>1001</OldPayrollId>
            </PayIdChgd>
            <IrrEmp>yes</IrrEmp>
            <FiguresToDate>
              <TaxablePay>21000.00</TaxablePay>
              <TotalTax>-12.40</TotalTax>
              <StudentLoansTD>70.00</StudentLoansTD>
              <PostgradLoansTD>35.00</PostgradLoansTD>
              <BenefitsTaxedViaPayrollYTD>8120.00</BenefitsTaxedViaPayrollYTD>
              <EmpeePenContribnsPaidYTD>875.00</EmpeePenContribnsPaidYTD>
              <EmpeePenContribnsNotPaidYTD>0.00</EmpeePenContribnsNotPaidYTD>
            </FiguresToDate>
            <Payment>
              <PayFreq>M1</PayFreq>
              <PmtDate>${payday}</PmtDate>
              <LateReason>G</LateReason>
              <MonthNo>7</MonthNo>
              <PeriodsCovered>1</PeriodsCovered>
              <AggregatedEarnings>yes</AggregatedEarnings>
              <HoursWorked>D</HoursWorked>
              <TaxCode BasisNonCumulative="yes" TaxRegime="S">1257L</TaxCode>
              <TaxablePay>3000.00</TaxablePay>
              <NonTaxOrNICPmt>45.00</NonTaxOrNICPmt>
              <DednsFromNetPay>20.00</DednsFromNetPay>
              <PayAfterStatDedns>2400.00</PayAfterStatDedns>
              <BenefitsTaxedViaPayroll>1160.00</BenefitsTaxedViaPayroll>
              ${year === "27-28" ? BENEFITS : ""}
              <EmpeePenContribnsPaid>125.00</EmpeePenContribnsPaid>
              <ItemsSubjectToClass1NIC>30.00</ItemsSubjectToClass1NIC>
              <EmpeePenContribnsNotPaid>0.00</EmpeePenContribnsNotPaid>
              <StudentLoanRecovered PlanType="04">10.00</StudentLoanRecovered>
              <PostgradLoanRecovered>5.00</PostgradLoanRecovered>
              <TaxDeductedOrRefunded>-120.40</TaxDeductedOrRefunded>
              <OnStrike>yes</OnStrike>
              <SMPYTD>1.00</SMPYTD>
              <SPPYTD>2.00</SPPYTD>
              <SAPYTD>3.00</SAPYTD>
              <ShPPYTD>4.00</ShPPYTD>
              <SPBPYTD>5.00</SPBPYTD>
              ${year === "25-26" ? "" : BEREAVEMENT}
              <SNCPYTD>6.00</SNCPYTD>
            </Payment>
            <NIlettersAndValues>
              <NIletter>M</NIletter>
              <GrossEarningsForNICsInPd>0.00</GrossEarningsForNICsInPd>
              <GrossEarningsForNICsYTD>10000.00</GrossEarningsForNICsYTD>
              <AtLELYTD>2236.00</AtLELYTD>
              <LELtoPTYTD>1956.00</LELtoPTYTD>
              <PTtoUELYTD>5808.00</PTtoUELYTD>
              <TotalEmpNICInPd>0.00</TotalEmpNICInPd>
              <TotalEmpNICYTD>0.00</TotalEmpNICYTD>
              <EmpeeContribnsInPd>0.00</EmpeeContribnsInPd>
              <EmpeeContribnsYTD>464.64</EmpeeContribnsYTD>
            </NIlettersAndValues>
            <NIlettersAndValues>
              <NIletter>A</NIletter>
              <GrossEarningsForNICsInPd>3000.00</GrossEarningsForNICsInPd>
              <GrossEarningsForNICsYTD>3000.00</GrossEarningsForNICsYTD>
              <AtLELYTD>559.00</AtLELYTD>
              <LELtoPTYTD>489.00</LELtoPTYTD>
              <PTtoUELYTD>1952.00</PTtoUELYTD>
              <TotalEmpNICInPd>387.45</TotalEmpNICInPd>
              <TotalEmpNICYTD>387.45</TotalEmpNICYTD>
              <EmpeeContribnsInPd>156.16</EmpeeContribnsInPd>
              <EmpeeContribnsYTD>156.16</EmpeeContribnsYTD>
            </NIlettersAndValues>
          </Employment>
        </Employee>
        <Employee>
          <EmployeeDetails>
            <Name><Initials>J B</Initials><Sur>Smith</Sur></Name>
            <Address>
              <Line>4 Rue de l'Eglise</Line>
              <Line>75001 Paris</Line>
              <ForeignCountry>FRANCE</ForeignCountry>
            </Address>
            <BirthDate>1961-04-05</BirthDate>
            <Gender>F</Gender>
          </EmployeeDetails>
          <Employment>
            <OffPayrollWorker>yes</OffPayrollWorker>
            <DirectorsNIC>AL</DirectorsNIC>
            <TaxWkOfApptOfDirector>17</TaxWkOfApptOfDirector>
            <EmployeeWorkplacePostcode>DN31 3SW</EmployeeWorkplacePostcode>
            <PayId>E-1002</PayId>
            <LeavingDate>${payday}</LeavingDate>
            <FiguresToDate>
              <TaxablePay>900.00</TaxablePay>
              <TotalTax>180.00</TotalTax>
            </FiguresToDate>
            <Payment>
              <PayFreq>W4</PayFreq>
              <PmtDate>${payday}</PmtDate>
              <WeekNo>56</WeekNo>
              <PeriodsCovered>2</PeriodsCovered>
              <PmtAfterLeaving>yes</PmtAfterLeaving>
              <HoursWorked>A</HoursWorked>
              <TaxCode>BR</TaxCode>
              <TaxablePay>900.00</TaxablePay>
              <TaxDeductedOrRefunded>180.00</TaxDeductedOrRefunded>
            </Payment>
            <NIlettersAndValues>
              <NIletter>I</NIletter>
              <GrossEarningsForNICsInPd>900.00</GrossEarningsForNICsInPd>
              <GrossEarningsForNICsYTD>900.00</GrossEarningsForNICsYTD>
              <AtLELYTD>559.00</AtLELYTD>
              <LELtoPTYTD>341.00</LELtoPTYTD>
              <PTtoUELYTD>0.00</PTtoUELYTD>
              <TotalEmpNICInPd>0.00</TotalEmpNICInPd>
              <TotalEmpNICYTD>0.00</TotalEmpNICYTD>
              <EmpeeContribnsInPd>0.00</EmpeeContribnsInPd>
              <EmpeeContribnsYTD>0.00</EmpeeContribnsYTD>
            </NIlettersAndValues>
          </Employment>
          <Employment>
            <OccPenInd>yes</OccPenInd>
            <Starter>
              <StartDate>${payday}</StartDate>
              <OccPension><Bereaved>yes</Bereaved><Amount>12000.60</Amount></OccPension>
            </Starter>
            <PayId>P-7</PayId>
            <FiguresToDate>
              <TaxablePay>4750.00</TaxablePay>
              <TotalTax>950.00</TotalTax>
            </FiguresToDate>
            <Payment>
              <PayFreq>IO</PayFreq>
              <PmtDate>${payday}</PmtDate>
              <WeekNo>30</WeekNo>
              <PeriodsCovered>1</PeriodsCovered>
              <HoursWorked>E</HoursWorked>
              <TaxCode TaxRegime="C">K475</TaxCode>
              <TaxablePay>4750.00</TaxablePay>
              <TaxDeductedOrRefunded>950.00</TaxDeductedOrRefunded>
              <TrivialCommutationPayment type="A">1000.00</TrivialCommutationPayment>
              <FlexibleDrawdown>
                <FlexiblyAccessingPensionRights>yes</FlexiblyAccessingPensionRights>
                <TaxablePayment>3000.00</TaxablePayment>
                <NontaxablePayment>1000.00</NontaxablePayment>
              </FlexibleDrawdown>
            </Payment>
          </Employment>
        </Employee>
        <Employee>
          <EmployeeDetails>
            <NINO>CE987654A</NINO>
            <Name><Fore>Estate</Fore><Sur>Of A Smith</Sur></Name>
            <Gender>M</Gender>
          </EmployeeDetails>
          <Employment>
            <PaymentToANonIndividual>yes</PaymentToANonIndividual>
            <LeavingDate>${payday}</LeavingDate>
            <FiguresToDate>
              <TaxablePay>10.00</TaxablePay>
              <TotalTax>0.00</TotalTax>
            </FiguresToDate>
            <Payment>
              <PayFreq>MA</PayFreq>
              <PmtDate>${payday}</PmtDate>
              <MonthNo>12</MonthNo>
              <PeriodsCovered>1</PeriodsCovered>
              <HoursWorked>E</HoursWorked>
              <TaxCode>0T</TaxCode>
              <TaxablePay>10.00</TaxablePay>
              <TaxDeductedOrRefunded>0.00</TaxDeductedOrRefunded>
            </Payment>
          </Employment>
        </Employee>
        <FinalSubmission><ForYear>yes</ForYear></FinalSubmission>`,
  );
}

/** The FPS of 26-27 with this many copies of its first employee. */
export function largeFpsMessage(count: number): string {
  // The year 26-27 has the Northern Ireland items but no BENEFITS block, so each copy stays
  // without the cars and vans.
  const message = fpsMessage("26-27");
  // [^] matches line breaks too, and the lazy *? stops at the first closing tag, so only the first
  // employee is taken. The > in both tags keeps EmployeeDetails from matching. The default value
  // satisfies the type of a match that may be missing.
  const [employee = ""] = /<Employee>[^]*?<\/Employee>/u.exec(message) ?? [];
  // Gives each copy its own payroll ID and NI number: index 0 gets E-0 and AB100000C, index 1 gets
  // E-1 and AB100001C. The number keeps its six digits up to a count of 900,000. The partner's NI
  // number and the old payroll ID stay the same in all copies.
  const employees = Array.from({ length: count }, (_, index) =>
    employee.replace("E-1001", `E-${index}`).replace("AB123456C", `AB${100_000 + index}C`),
  );
  // The replacement is a function, so that a dollar sign in the text would not be read as a
  // replacement pattern. Only the first employee is replaced, and the other two stay: a count of 3
  // gives five Employee elements, and a count of 0 leaves two.
  return message.replace(employee, () => employees.join(""));
}

/**
 * Goes only into the EPS of 25-26, next to the Employment Allowance indicator. The later years
 * claim the allowance without it.
 */
const STATE_AID = `<DeMinimisStateAid><Agri>yes</Agri><Indust>yes</Indust></DeMinimisStateAid>`;

/** An EPS with every item that it can hold. */
export function epsMessage(year: MessageYear): string {
  // The payday is also the date on which the scheme ceases, so that date lies in the message's own
  // tax year.
  const { payday } = YEARS[year];
  // The payday is in October, so its calendar year is the one in which the tax year starts:
  // "2025-10-31" gives "2025". The dates without payments then run from 2025-08-06 to 2025-10-05,
  // which are the whole tax months 5 and 6.
  const startYear = payday.slice(0, 4);
  // Decides three places in opposite directions: 25-26 has the state aid and lacks the two
  // Northern Ireland amounts, and the later years have those amounts and lack the state aid.
  const isFirstYear = year === "25-26";
  // The period of inactivity is the same in every year's message, because it depends on
  // MESSAGE_DAY and not on the tax year: 2027-10-30 is in tax month 7, and month 8 begins on
  // 2027-11-06. For the same reason the recovered amounts of 27-28 are those of month 7, while the
  // two earlier years are over by then and report month 12. Each compensation is 9% of the amount
  // recovered: 9.00 on 100.00, 0.09 on 1.00 and 0.00 on 0.00.
  return envelope(
    year,
    "EmployerPaymentSummary",
    AGENT,
    `<EmpRefs>
          <OfficeNo>123</OfficeNo>
          <PayeRef>A246</PayeRef>
          <AORef>123PA0004567X</AORef>
          <COTAXRef>2234567890</COTAXRef>
        </EmpRefs>
        <NoPaymentForPeriod>yes</NoPaymentForPeriod>
        <NoPaymentDates><From>${startYear}-08-06</From><To>${startYear}-10-05</To></NoPaymentDates>
        <PeriodOfInactivity><From>2027-11-06</From><To>2028-04-05</To></PeriodOfInactivity>
        <EmpAllceInd>yes</EmpAllceInd>
        ${isFirstYear ? STATE_AID : ""}
        <RecoverableAmountsYTD>
          <TaxMonth>${year === "27-28" ? 7 : 12}</TaxMonth>
          <SMPRecovered>100.00</SMPRecovered>
          <SPPRecovered>0.00</SPPRecovered>
          <SAPRecovered>1.00</SAPRecovered>
          <ShPPRecovered>1.00</ShPPRecovered>
          <SPBPRecovered>1.00</SPBPRecovered>
          ${isFirstYear ? "" : "<SPBPRecoveredInNorthernIreland>1.00</SPBPRecoveredInNorthernIreland>"}
          <SNCPRecovered>1.00</SNCPRecovered>
          <NICCompensationOnSMP>9.00</NICCompensationOnSMP>
          <NICCompensationOnSPP>0.00</NICCompensationOnSPP>
          <NICCompensationOnSAP>0.09</NICCompensationOnSAP>
          <NICCompensationOnShPP>0.09</NICCompensationOnShPP>
          <NICCompensationOnSPBP>0.09</NICCompensationOnSPBP>
          ${isFirstYear ? "" : "<NICCompensationOnSPBPinNorthernIreland>0.09</NICCompensationOnSPBPinNorthernIreland>"}
          <NICCompensationOnSNCP>0.09</NICCompensationOnSNCP>
          <CISDeductionsSuffered>500.00</CISDeductionsSuffered>
        </RecoverableAmountsYTD>
        <ApprenticeshipLevy>
          <LevyDueYTD>5000.00</LevyDueYTD>
          <TaxMonth>7</TaxMonth>
          <AnnualAllce>15000.00</AnnualAllce>
        </ApprenticeshipLevy>
        <Account>
          <AccountHoldersName>Ozturk &amp; Co.</AccountHoldersName>
          <AccountNo>01234567</AccountNo>
          <SortCode>010203</SortCode>
          <BuildingSocRef>A/123-4</BuildingSocRef>
        </Account>
        <RelatedTaxYear>${year}</RelatedTaxYear>
        <FinalSubmission>
          <BecauseSchemeCeased>yes</BecauseSchemeCeased>
          <DateSchemeCeased>${payday}</DateSchemeCeased>
          <ForYear>yes</ForYear>
        </FinalSubmission>`,
  );
}
