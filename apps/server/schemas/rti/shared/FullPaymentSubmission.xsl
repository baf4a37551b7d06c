<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own writing of HMRC's business rules for the Full Payment Submission. It is not HMRC's
  stylesheet. The tax years share it: a rule about an item is silent in the years that haven't the item.
-->
<xsl:stylesheet
  version="1.0"
  xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
  xmlns:date="http://exslt.org/dates-and-times"
  xmlns:rti="urn:quorvex:rti"
  extension-element-prefixes="date"
  exclude-result-prefixes="rti"
>
  <xsl:include href="rules.xsl"/>

  <xsl:variable name="oldestBirth" select="date:add($today, '-P130Y')"/>

  <xsl:template match="FullPaymentSubmission" mode="rules">
    <xsl:variable name="class" select="/GovTalkMessage/Header/MessageDetails/Class"/>
    <xsl:if test="not($class = 'HMRC-PAYE-RTI-FPS' or $class = 'HMRC-PAYE-RTI-FPS-TIL')">
      <broken rule="7837" at="{rti:path(.)}">The envelope's class isn't that of an FPS</broken>
    </xsl:if>
    <xsl:if test="not(Employee or CompressedPart or FinalSubmission)">
      <broken rule="7877" at="{rti:path(.)}">The submission reports nothing</broken>
    </xsl:if>
    <xsl:call-template name="content"/>
  </xsl:template>

  <xsl:template match="Employee" mode="rules">
    <xsl:variable name="address" select="EmployeeDetails/Address"/>
    <xsl:if test="EmployeeDetails/PartnerDetails and not(Employment/Payment/ShPPYTD)">
      <broken rule="7845" at="{rti:path(.)}"
        >A partner is reported with Shared Parental Pay only</broken>
    </xsl:if>
    <xsl:if test="not(EmployeeDetails/BirthDate or Employment/PaymentToANonIndividual)">
      <broken rule="7907" at="{rti:path(.)}"
        >The date of birth is needed for everybody who is paid as a person</broken>
    </xsl:if>
    <xsl:if test="$address and not($address/Line or $address/UKPostcode)">
      <broken rule="7932" at="{rti:path(.)}">An address needs a line or a postcode</broken>
    </xsl:if>
    <xsl:apply-templates select="EmployeeDetails | Employment" mode="rules"/>
  </xsl:template>

  <xsl:template match="EmployeeDetails" mode="rules">
    <xsl:variable name="hasTwoLines" select="count(Address/Line) &gt;= 2"/>
    <xsl:if test="not(NINO or $hasTwoLines)">
      <broken rule="7823" at="{rti:path(.)}"
        >An employee without a National Insurance number needs at least two address lines</broken>
    </xsl:if>
    <xsl:if test="not(Name/Fore or Name/Initials)">
      <broken rule="7824" at="{rti:path(.)}">A forename or initials are needed</broken>
    </xsl:if>
    <xsl:if test="Address/ForeignCountry and not($hasTwoLines)">
      <broken rule="7825" at="{rti:path(Address/ForeignCountry)}"
        >An address abroad needs at least two address lines</broken>
    </xsl:if>
    <xsl:if test="rti:day(BirthDate) &gt; rti:day($today)">
      <broken rule="5001" at="{rti:path(BirthDate)}"
        >The date of birth can't be in the future</broken>
    </xsl:if>
    <xsl:if test="rti:day(BirthDate) &lt;= rti:day($oldestBirth)">
      <broken rule="7826" at="{rti:path(BirthDate)}"
        >Nobody can be 130 years old</broken>
    </xsl:if>
    <xsl:if test="PartnerDetails and not(PartnerDetails/Name/Fore or PartnerDetails/Name/Initials)">
      <broken rule="7846" at="{rti:path(PartnerDetails)}"
        >The partner's forename or initials are needed</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="Employment" mode="rules">
    <xsl:variable
      name="stay"
      select="Starter/Seconded/*[self::Stay183DaysOrMore or self::StayLessThan183Days or self::InOutUK]"
    />
    <xsl:variable name="pension" select="Starter/OccPension/Amount"/>
    <xsl:variable name="declaration" select="Starter/StartDec"/>
    <xsl:if test="Starter/StartDate and not($declaration or $stay or $pension &gt; 0)">
      <broken rule="7878" at="{rti:path(.)}"
        >A start needs a starter declaration, a seconded worker's stay or a pension's yearly amount</broken>
    </xsl:if>
    <xsl:if test="Starter/StartDate and not($declaration or $stay or (OccPenInd and $pension))">
      <broken rule="7881" at="{rti:path(.)}"
        >Only a seconded worker or new pensioner starts without a starter declaration</broken>
    </xsl:if>
    <xsl:if test="$declaration and OccPenInd and $pension">
      <broken rule="7879" at="{rti:path(.)}">A new pensioner has no starter declaration</broken>
    </xsl:if>
    <xsl:if test="$declaration and $stay">
      <broken rule="7880" at="{rti:path(.)}">A seconded worker has no starter declaration</broken>
    </xsl:if>
    <xsl:if test="$pension and not(OccPenInd)">
      <broken rule="7916" at="{rti:path(.)}"
        >A pension's yearly amount needs the indicator of an occupational pension</broken>
    </xsl:if>
    <xsl:if test="Starter[not(*)]">
      <broken rule="7934" at="{rti:path(.)}">The starter details are empty</broken>
    </xsl:if>
    <xsl:if test="TaxWkOfApptOfDirector and not(DirectorsNIC)">
      <broken rule="7883" at="{rti:path(TaxWkOfApptOfDirector)}"
        >The week of a director's appointment needs the director's NIC method</broken>
    </xsl:if>
    <xsl:if test="rti:day(LeavingDate) &gt; rti:day($inThirtyDays)">
      <broken rule="7831" at="{rti:path(LeavingDate)}"
        >A leaving date can be at most 30 days ahead</broken>
    </xsl:if>
    <xsl:apply-templates select="Starter | Payment | NIlettersAndValues" mode="rules"/>
  </xsl:template>

  <xsl:template match="Starter" mode="rules">
    <xsl:if test="rti:day(StartDate) &gt; rti:day($inThirtyDays)">
      <broken rule="7828" at="{rti:path(StartDate)}"
        >A start date can be at most 30 days ahead</broken>
    </xsl:if>
    <xsl:if test="StartDate and count(../../EmployeeDetails/Address/Line) &lt; 2">
      <broken rule="7829" at="{rti:path(StartDate)}"
        >An employee whose start is reported needs at least two address lines</broken>
    </xsl:if>
    <xsl:if
      test="Seconded/EEACitizen and not(Seconded/*[not(self::EEACitizen or self::EPM6)])"
    >
      <broken rule="7884" at="{rti:path(Seconded/EEACitizen)}"
        >A seconded worker's citizenship needs the kind of stay</broken>
    </xsl:if>
    <xsl:if test="Seconded[not(*[not(self::EEACitizen)])]">
      <broken rule="7931" at="{rti:path(Seconded)}">A secondment needs the kind of stay</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="Payment" mode="rules">
    <xsl:if test="PmtAfterLeaving and not(../LeavingDate)">
      <broken rule="7847" at="{rti:path(PmtAfterLeaving)}"
        >A payment after leaving needs the leaving date</broken>
    </xsl:if>
    <xsl:if test="SPBPNIREYTD and not(MiscarriageNIRE)">
      <broken rule="7956" at="{rti:path(SPBPNIREYTD)}"
        >Parental bereavement pay in Northern Ireland needs the miscarriage indicator</broken>
    </xsl:if>
    <xsl:if test="SPBPNIREYTD and not(EmployeeWorkplacePostcodeNIRE)">
      <broken rule="7957" at="{rti:path(SPBPNIREYTD)}"
        >Parental bereavement pay in Northern Ireland needs the workplace's postcode there</broken>
    </xsl:if>
    <xsl:for-each select="TrivialCommutationPayment">
      <xsl:if test="count(../TrivialCommutationPayment[@type = current()/@type]) &gt; 1">
        <broken rule="7885" at="{rti:path(.)}"
          >A payment can have one trivial commutation lump sum of each type</broken>
      </xsl:if>
    </xsl:for-each>
    <xsl:if test="FlexibleDrawdown[not(TaxablePayment or NontaxablePayment)]">
      <broken rule="7936" at="{rti:path(FlexibleDrawdown)}"
        >A flexible pension payment needs its taxable or non-taxable amount</broken>
    </xsl:if>
    <xsl:apply-templates select="Benefits" mode="rules"/>
  </xsl:template>

  <xsl:template match="NIlettersAndValues[NIletter != '']" mode="rules">
    <xsl:variable name="person" select="../../EmployeeDetails"/>
    <!-- The reduced rate of married women and widows who chose it before April 1977. -->
    <xsl:if test="contains('BEIT', NIletter)">
      <xsl:if test="$person/Gender = 'M'">
        <broken rule="7849" at="{rti:path(NIletter)}"
          >National Insurance letters B, E, I and T can't be used for a man</broken>
      </xsl:if>
      <xsl:if test="not(rti:day($person/BirthDate) &lt;= 19610405)">
        <broken rule="7955" at="{rti:path(NIletter)}"
          >National Insurance letters B, E, I and T need a date of birth up to 5 April 1961</broken>
      </xsl:if>
    </xsl:if>
    <xsl:if test="count(../NIlettersAndValues[NIletter = current()/NIletter]) &gt; 1">
      <broken rule="7850" at="{rti:path(NIletter)}"
        >Each National Insurance letter can be given once only for an employment</broken>
    </xsl:if>
    <xsl:if test="contains('FILSNEDK', NIletter) and not(../EmployeeWorkplacePostcode)">
      <broken rule="7954" at="{rti:path(NIletter)}"
        >The letter of a Freeport or Investment Zone needs the workplace's postcode</broken>
    </xsl:if>
    <xsl:if test="NIletter = 'X'">
      <xsl:apply-templates
        select="AtLELYTD | LELtoPTYTD | PTtoUELYTD | TotalEmpNICInPd | TotalEmpNICYTD"
        mode="nothing"
      />
    </xsl:if>
    <xsl:if test="contains('XCKSW', NIletter)">
      <xsl:apply-templates select="EmpeeContribnsInPd | EmpeeContribnsYTD" mode="nothing"/>
    </xsl:if>
  </xsl:template>

  <!-- Figures that must be 0 under the NI letter. -->
  <xsl:template match="*" mode="nothing">
    <xsl:if test=". != 0">
      <broken at="{rti:path(.)}">
        <xsl:attribute name="rule">
          <xsl:choose>
            <xsl:when test="self::AtLELYTD">7852</xsl:when>
            <xsl:when test="self::LELtoPTYTD">7853</xsl:when>
            <xsl:when test="self::PTtoUELYTD">7854</xsl:when>
            <xsl:when test="self::TotalEmpNICInPd">7863</xsl:when>
            <xsl:when test="self::TotalEmpNICYTD">7864</xsl:when>
            <xsl:when test="self::EmpeeContribnsInPd">7865</xsl:when>
            <xsl:otherwise>7866</xsl:otherwise>
          </xsl:choose>
        </xsl:attribute>
        <xsl:text>There can be no such amount under National Insurance letter </xsl:text>
        <xsl:value-of select="../NIletter"/>
      </broken>
    </xsl:if>
  </xsl:template>

  <!-- From 2027-28. -->
  <xsl:template match="Benefits" mode="rules">
    <xsl:apply-templates select="Cars/Car" mode="rules"/>
    <xsl:if test="Cars[CashEquiv and not(Car)]">
      <broken rule="7993" at="{rti:path(Cars/CashEquiv)}">The cars' amount needs a car</broken>
    </xsl:if>
    <xsl:if test="Cars[Car/FreeFuel and not(CashEquivFuel)]">
      <broken rule="7992" at="{rti:path(Cars)}"
        >A car with free fuel needs the cars' fuel amount</broken>
    </xsl:if>
    <xsl:if test="PrivateMedical[CashEquiv and not(CostToEmployer)]">
      <broken rule="8015" at="{rti:path(PrivateMedical/CashEquiv)}"
        >The private medical amount needs the cost to the employer</broken>
    </xsl:if>

    <xsl:variable name="cars" select="Cars/CashEquiv | Cars/CashEquivFuel"/>
    <xsl:variable name="vans" select="Vans/CashEquiv | Vans/CashEquivFuel"/>
    <xsl:variable name="medical" select="PrivateMedical/CashEquiv"/>
    <xsl:variable name="other" select="OtherNonMandatedPBiKs"/>
    <xsl:if test="not(Class1ANICs)">
      <xsl:if test="$cars">
        <broken rule="7995" at="{rti:path($cars)}"
          >The cars' amounts of the period need its Class 1A NICs</broken>
      </xsl:if>
      <xsl:if test="$vans">
        <broken rule="8002" at="{rti:path($vans)}"
          >The vans' amounts of the period need its Class 1A NICs</broken>
      </xsl:if>
      <xsl:if test="$medical">
        <broken rule="8017" at="{rti:path($medical)}"
          >The private medical amount of the period needs its Class 1A NICs</broken>
      </xsl:if>
      <xsl:if test="$other">
        <broken rule="QV21" at="{rti:path($other)}"
          >The other benefits of the period need its Class 1A NICs</broken>
      </xsl:if>
    </xsl:if>
    <xsl:if test="not(Class1ANICsYTD)">
      <xsl:if test="Cars">
        <broken rule="7997" at="{rti:path(Cars)}"
          >The cars' amounts to date need the Class 1A NICs to date</broken>
      </xsl:if>
      <xsl:if test="Vans">
        <broken rule="8004" at="{rti:path(Vans)}"
          >The vans' amounts to date need the Class 1A NICs to date</broken>
      </xsl:if>
      <xsl:if test="PrivateMedical">
        <broken rule="8019" at="{rti:path(PrivateMedical)}"
          >The private medical amount to date needs the Class 1A NICs to date</broken>
      </xsl:if>
      <xsl:if test="OtherNonMandatedPBiKsYTD">
        <broken rule="QV22" at="{rti:path(OtherNonMandatedPBiKsYTD)}"
          >The other benefits to date need the Class 1A NICs to date</broken>
      </xsl:if>
    </xsl:if>
    <!-- HMRC's 8068, 8070, 8072, 8073, 8076 and 8079. -->
    <xsl:if test="($cars | $vans | $medical | $other) and not(../BenefitsTaxedViaPayroll)">
      <broken rule="QV23" at="{rti:path(.)}"
        >Benefits of the period need the payment's total of payrolled benefits</broken>
    </xsl:if>
    <!-- HMRC's 7958, 8071, 8074 and 8077. -->
    <xsl:if test="not(../../FiguresToDate/BenefitsTaxedViaPayrollYTD)">
      <broken rule="QV24" at="{rti:path(.)}"
        >Benefits need the total of payrolled benefits to date</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="Car" mode="rules">
    <xsl:if test="rti:day(AvailTo) &lt; rti:day(AvailFrom)">
      <broken rule="7937" at="{rti:path(AvailTo)}"
        >A car can't stop being available before its first day</broken>
    </xsl:if>
    <xsl:if test="rti:day(FreeFuel/Withdrawn) &lt; rti:day(FreeFuel/Provided)">
      <broken rule="7938" at="{rti:path(FreeFuel/Withdrawn)}"
        >Free fuel can't be withdrawn before it was provided</broken>
    </xsl:if>
    <xsl:if test="rti:day(FirstRegd) &gt; rti:day($today)">
      <broken rule="7939" at="{rti:path(FirstRegd)}"
        >A car can't be first registered in the future</broken>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
