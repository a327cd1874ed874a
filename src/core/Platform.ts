/**
 * Publishing platforms that need their own code. The values are channel numbers, as in the host page and the login
 * reply.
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
