<?xml version="1.0" encoding="UTF-8"?>
<!--
  This project's own reading of HMRC's published business rules for the Employer Payment Summary. It is not
  HMRC's stylesheet. The tax years share it: a rule about an item is silent in the years that haven't the item.
-->
<xsl:stylesheet
  version="1.0"
  xmlns:xsl="http://www.w3.org/1999/XSL/Transform"
  xmlns:rti="urn:quorvex:rti"
  exclude-result-prefixes="rti"
>
  <xsl:include href="rules.xsl"/>

  <xsl:template match="EmployerPaymentSummary" mode="rules">
    <xsl:if test="not(*[not(self::EmpRefs or self::RelatedTaxYear)])">
      <broken rule="7913" at="{rti:path(.)}">The summary reports nothing</broken>
    </xsl:if>
    <xsl:if test="RecoverableAmountsYTD/CISDeductionsSuffered &gt; 0 and not(EmpRefs/COTAXRef)">
      <broken rule="7953" at="{rti:path(RecoverableAmountsYTD/CISDeductionsSuffered)}"
        >CIS deductions suffered need the Corporation Tax reference</broken>
    </xsl:if>
    <xsl:if test="RecoverableAmountsYTD[not(*[not(self::TaxMonth)])]">
      <broken rule="QV31" at="{rti:path(RecoverableAmountsYTD)}"
        >Recoverable amounts without an amount can't be reported</broken>
    </xsl:if>
    <xsl:if test="DeMinimisStateAid and not(EmpAllceInd = 'yes')">
      <broken rule="QV32" at="{rti:path(DeMinimisStateAid)}"
        >State aid is reported with a claim for the Employment Allowance only</broken>
    </xsl:if>
    <xsl:for-each select="NoPaymentDates | PeriodOfInactivity">
      <xsl:if test="not(rti:day(From) &lt; rti:day(To)) or substring(From, 9) != '06' or substring(To, 9) != '05'">
        <broken rule="QV33" at="{rti:path(.)}"
          >The dates must cover whole tax months, from a 6th to a 5th</broken>
      </xsl:if>
    </xsl:for-each>
    <xsl:if test="rti:day(PeriodOfInactivity/From) &lt;= rti:day($today)">
      <broken rule="QV34" at="{rti:path(PeriodOfInactivity/From)}"
        >A period of inactivity is reported before it begins</broken>
    </xsl:if>
  </xsl:template>
</xsl:stylesheet>
