/**
 * Ids in the button table. The hundreds are the group: of each group, only the active button with the highest id is
 * shown.
 */
export enum ConditionButton {
  HomeBoom = 101,
  CityHarvest = 201,
  BuildHarvest = 202,
  Taxes = 301,
  CAuto = 401,
  RAuto = 402,
  CityOfficerTips = 501,
  CityOfficer_GTPop = 601,
  EveQA = 701,
  Escort = 801,
  WorldBoss = 901,
  GODBOX = 1001,
  WeekGodHero = 1002,
  ServerMissionGodHero = 1003,
  LegionGift = 1101,
  LegionHelp = 1102,
  LegionTF = 1201,
  LegionTFAnswer = 1202,
  LegionConverge = 1301,
  LegionCityDeclare = 1302,
  CityBeAttacked = 1303,
}
