<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own reading of HMRC's published business rules for the Full Payment Submission. It is not
  HMRC's stylesheet. The tax years share it: a rule about an item is silent in the years that haven't the item.
-->
<xsl:stylesheet
  version="1.0"
  xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
  xmlns:rti="urn:quorvex:rti"
  exclude-result-prefixes="rti"
>
  <xsl:include href="rules.xsl"/>

  <xsl:template match="FullPaymentSubmission" mode="rules">
    <xsl:apply-templates select="Employee" mode="rules"/>
  </xsl:template>

  <xsl:template match="Employee" mode="rules">
    <xsl:apply-templates select="EmployeeDetails" mode="rules"/>
    <xsl:apply-templates select="Employment" mode="rules"/>
  </xsl:template>

  <xsl:template match="EmployeeDetails" mode="rules">
    <xsl:variable name="employments" select="../Employment"/>
    <!-- Without an address the employee is the place. -->
    <xsl:variable name="address" select="Address | parent::*[not(EmployeeDetails/Address)]"/>
    <xsl:if test="count(Address/Line) &lt; 2">
      <xsl:if test="not(NINO)">
        <broken rule="7823" at="{rti:path($address)}"
          >An employee without a National Insurance number needs at least two address lines</broken>
      </xsl:if>
      <xsl:if test="Address/ForeignCountry">
        <broken rule="7825" at="{rti:path($address)}"
          >An address abroad needs at least two address lines</broken>
      </xsl:if>
      <xsl:if test="$employments/Starter/StartDate">
        <broken rule="7829" at="{rti:path($address)}"
          >An employee whose start is reported needs at least two address lines</broken>
      </xsl:if>
    </xsl:if>
    <xsl:if test="not(Name/Fore or Name/Initials)">
      <broken rule="7824" at="{rti:path(Name)}">A forename or initials are needed</broken>
    </xsl:if>
    <xsl:if test="PartnerDetails[not(Name/Fore or Name/Initials)]">
      <broken rule="7846" at="{rti:path(PartnerDetails/Name)}"
        >The partner's forename or initials are needed</broken>
    </xsl:if>
    <xsl:if test="not(BirthDate or $employments/PaymentToANonIndividual)">
      <broken rule="QV11" at="{rti:path(..)}"
        >The date of birth is needed for everybody who is paid as a person</broken>
    </xsl:if>
    <xsl:if test="rti:day(BirthDate) &gt; rti:day($today)">
      <broken rule="QV12" at="{rti:path(BirthDate)}"
        >The date of birth can't be in the future</broken>
    </xsl:if>
  </xsl:template>

  <xsl:template match="Employment" mode="rules">
    <xsl:variable name="person" select="../EmployeeDetails"/>
    <xsl:variable name="letters" select="NIlettersAndValues/NIletter"/>

    <!-- The reduced rate of married women and widows who chose it before April 1977. -->
    <xsl:for-each select="$letters[contains('BEIT', .)]">
      <xsl:if test="$person/Gender = 'M'">
        <broken rule="7849" at="{rti:path(.)}"
          >National Insurance letters B, E, I and T can't be used for a man</broken>
      </xsl:if>
      <xsl:if test="not(rti:day($person/BirthDate) &lt;= 19610405)">
        <broken rule="7955" at="{rti:path(.)}"
          >National Insurance letters B, E, I and T need a date of birth up to 5 April 1961</broken>
      </xsl:if>
    </xsl:for-each>
    <xsl:if test="$letters[contains('FILSNEDK', .)] and not(EmployeeWorkplacePostcode)">
      <broken rule="7954" at="{rti:path($letters[contains('FILSNEDK', .)])}"
        >The letter of a Freeport or Investment Zone needs the workplace's postcode</broken>
    </xsl:if>
    <xsl:for-each select="$letters[. = ../preceding-sibling::NIlettersAndValues/NIletter]">
      <broken rule="QV13" at="{rti:path(.)}"
        >Each National Insurance letter can be given once only for an employment</broken>
    </xsl:for-each>

    <xsl:if test="Starter[StartDec and (Seconded or OccPension)]">
      <broken rule="QV14" at="{rti:path(Starter/StartDec)}"
        >A seconded worker or new pensioner has no starter declaration</broken>
    </xsl:if>
    <xsl:if test="TaxWkOfApptOfDirector and not(DirectorsNIC)">
      <broken rule="QV15" at="{rti:path(TaxWkOfApptOfDirector)}"
        >The week of a director's appointment needs the director's NIC method</broken>
    </xsl:if>
    <xsl:if test="PayIdChgd and not(PayId)">
      <broken rule="QV16" at="{rti:path(PayIdChgd)}">A changed payroll ID needs the new one</broken>
    </xsl:if>
    <!-- One of HMRC's 7875 and 7933. A one-off payment never carries the date. -->
    <xsl:if
      test="not(LeavingDate or Payment/PayFreq = 'IO') and ../../FinalSubmission/BecauseSchemeCeased"
    >
      <broken rule="QV17" at="{rti:path(.)}"
        >The last submission of a scheme that has ceased needs everybody's leaving date</broken>
    </xsl:if>

    <xsl:if test="Payment[SPBPNIREYTD and not(MiscarriageNIRE)]">
      <broken rule="7956" at="{rti:path(Payment/SPBPNIREYTD)}"
        >Parental bereavement pay in Northern Ireland needs the miscarriage indicator</broken>
    </xsl:if>
    <xsl:if test="Payment[SPBPNIREYTD and not(EmployeeWorkplacePostcodeNIRE)]">
      <broken rule="7957" at="{rti:path(Payment/SPBPNIREYTD)}"
        >Parental bereavement pay in Northern Ireland needs the workplace's postcode there</broken>
    </xsl:if>
    <xsl:for-each
      select="Payment/TrivialCommutationPayment[@type = preceding-sibling::TrivialCommutationPayment/@type]"
    >
      <broken rule="QV18" at="{rti:path(.)}"
        >A payment can have one trivial commutation lump sum of each type</broken>
    </xsl:for-each>
    <xsl:apply-templates select="Payment/Benefits" mode="rules"/>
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
