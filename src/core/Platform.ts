/**
 * Publishing platforms that need their own code. The values are the numbers by which the host page and the login reply
 * name the platform.
 */
export enum Platform {
  TAVO = 101,
  BRELIN = 102,
  BRELIN_MV1 = 103,
  BRELIN_MV2 = 104,
  CORVAK = 105,
  WEB_QV = 201,
  WEB_QV_FLASH = 202,
}
