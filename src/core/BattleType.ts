/** Kinds of combat: the key of battle requests, saved teams and purchase prices. */
export enum BattleType {
  /** troop groups and their dispatch */
  COMBAT_TYPE_GROUPS = 401,
  /** campaign battles of the world map */
  COMBAT_TYPE_ZX = 100,
  /** teams marching on the field maps */
  COMBAT_TYPE_LS = 101,
  /** the instance "trials" */
  COMBAT_TYPE_FB_YXSL = 103,
  /** the instance "proving ground" */
  COMBAT_TYPE_FB_JDZY = 104,
  /** world-map city battles and sweeping */
  COMBAT_TYPE_YXZ = 105,
  /** the expedition instance */
  COMBAT_TYPE_FB_YXYZ = 107,
  /** the endless trial */
  COMBAT_TYPE_FB_WJSL = 108,
  /** the peak-duel instance */
  COMBAT_TYPE_FB_DFDJ = 109,
  /** the instance "breaking ranks" */
  COMBAT_TYPE_FB_BZLL = 110,
  /** instances that several players enter as a team */
  COMBAT_TYPE_FB_DW = 111,
  COMBAT_TYPE_WORLDBOSS = 112,
  COMBAT_TYPE_LEGION_BOSS = 113,
  /** purchase prices of the monster hunt; no battle has this type */
  COMBAT_TYPE_FB_GWLR = 114,
  /** the hero ladder of a timed activity */
  COMBAT_TYPE_SJTZ = 115,
  /** line-up challenges of missions and activities */
  COMBAT_TYPE_LINEUP = 116,
  /** the hero recruit challenge */
  COMBAT_TYPE_HERO_RECRUIT = 117,
  /** the treasure-hunt instance */
  COMBAT_TYPE_XUNBAO = 118,
  /** the journey to the west */
  COMBAT_TYPE_ZSXY = 119,
  /** saved teams of the journey to the west */
  COMBAT_TYPE_ZSXY_ZS = 120,
  COMBAT_TYPE_DEMON_ARMY = 121,
  /** not used */
  COMBAT_TYPE_CJD = 201,
  /** the arena defence team */
  COMBAT_TYPE_JJCDEF = 202,
  /** the arena */
  COMBAT_TYPE_JJC = 203,
  COMBAT_TYPE_GODOFWAR = 207,
  COMBAT_TYPE_PANTHEON = 208,
  COMBAT_TYPE_TOWER = 209,
  /** city officer seats; the five saved teams have the ids 210001 to 210005 */
  COMBAT_TYPE_OFFICER = 210,
  COMBAT_TYPE_LIMIT_ARENA = 211,
  /** saved officer team 1 */
  COMBAT_TYPE_OFFICER_1 = 210001,
  /** saved officer team 2 */
  COMBAT_TYPE_OFFICER_2 = 210002,
  /** saved officer team 3 */
  COMBAT_TYPE_OFFICER_3 = 210003,
  /** saved officer team 4 */
  COMBAT_TYPE_OFFICER_4 = 210004,
  /** saved officer team 5 */
  COMBAT_TYPE_OFFICER_5 = 210005,
  /** city war */
  COMBAT_TYPE_GCZ = 301,
  /** city war: battles that are only shown, and saved teams */
  COMBAT_TYPE_SCZ = 302,
  /** sparring with another player from a profile */
  COMBAT_TYPE_QIECUO = 501,
  /** job challenge from a player profile */
  COMBAT_TYPE_JOBCHALLENGE = 601,
  /** dynasty battles */
  COMBAT_TYPE_DYNASTY_PVE = 602,
  COMBAT_TYPE_ESCORT = 605,
  COMBAT_TYPE_ESCORT2 = 606,
  /** legion tasks */
  COMBAT_TYPE_LEGION_TASK = 800,
  /** saved teams of the multi-team setup window and the limited-time arena */
  COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY = 888,
  /** the elite instance */
  COMBAT_TYPE_WJ_ELITE = 906,
  /** a battle with a time limit */
  COMBAT_TYPE_TIMED = 122,
}
