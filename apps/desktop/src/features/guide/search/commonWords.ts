import { normalise, rootsOf } from "./words.ts";

/**
 * Words that stand in questions about anything. They hardly count, so that "my" or "staff" doesn't
 * decide which page comes first. "No" isn't among them: "no P45" is another question.
 */
export const COMMON_WORDS = new Set(
  rootsOf(
    normalise(`
    a an the and or but if then so as of to in on at by for from with about into up over before again
    i me my mine we us our you your he him his she her they them their it its this that these those
    there here someone somebody anyone anybody everyone one
    is are was were be been being am do does did done doing have has had having can could will would
    shall should may might must need want get got go going went come came say said tell told let put
    make made take give
    what which who whom when where why how not yes just only also too very much many some any all more most
    other still now than please help way thing good
    staff worker workers member people person man woman

    bir ve ile bu şu o ben sen biz siz onlar benim senin bizim sizin onun için ama veya ya da de mi mu
    nasıl ne neden niye niçin hangi kim kime kimi nerede nereden zaman var çok daha en gibi kadar sonra
    önce her şey lazım gerek gerekiyor gerekir istiyor istiyorum yapmalıyım yapmam yapılır yapıyorum
    yapmak ediyorum etmek olarak olan oldu olacak
    işçi personel eleman
  `),
  ),
);
