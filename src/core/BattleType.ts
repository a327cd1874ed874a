/** Kinds of combat: the key of battle requests, saved teams and purchase prices. */
export enum BattleType {
  /** troop groups: teams that a player sends to city wars and to the field maps */
  COMBAT_TYPE_GROUPS = 401,
  /** campaign battles of the world map */
  COMBAT_TYPE_ZX = 100,
  /** teams marching on the field maps */
  COMBAT_TYPE_LS = 101,
  /** battles of the game mode "trials" */
  COMBAT_TYPE_FB_YXSL = 103,
  /** battles of the game mode "proving ground" */
  COMBAT_TYPE_FB_JDZY = 104,
  /**
   * battles and sweeps in the hero stages of the world map's cities (a sweep wins a beaten stage again without a
   * battle)
   */
  COMBAT_TYPE_YXZ = 105,
  /** battles of the game mode "expedition" */
  COMBAT_TYPE_FB_YXYZ = 107,
  /** battles of the game mode "endless trial" */
  COMBAT_TYPE_FB_WJSL = 108,
  /** battles of the game mode "peak duel" */
  COMBAT_TYPE_FB_DFDJ = 109,
  /** battles of the game mode "breaking ranks" */
  COMBAT_TYPE_FB_BZLL = 110,
  /** the game mode "joint assault", which several players enter as a team */
  COMBAT_TYPE_FB_DW = 111,
  COMBAT_TYPE_WORLDBOSS = 112,
  COMBAT_TYPE_LEGION_BOSS = 113,
  /** the game mode "monster hunt": used only as the key of purchase prices, because no battle has this type */
  COMBAT_TYPE_FB_GWLR = 114,
  /** the hero ladder: a timed activity in which the player must beat one stage after another */
  COMBAT_TYPE_SJTZ = 115,
  /** sample battles that show recommended teams, for missions and activities */
  COMBAT_TYPE_LINEUP = 116,
  /** the challenge of a recruitment event */
  COMBAT_TYPE_HERO_RECRUIT = 117,
  /** battles of the game mode "treasure hunt" */
  COMBAT_TYPE_XUNBAO = 118,
  /** battles of the game mode "journey to the west" */
  COMBAT_TYPE_ZSXY = 119,
  /** saved teams of the game mode "journey to the west" */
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
  /** fights for the office of a city officer; the player's five saved teams have the ids 210001 to 210005 */
  COMBAT_TYPE_OFFICER = 210,
  COMBAT_TYPE_LIMIT_ARENA = 211,
  COMBAT_TYPE_OFFICER_1 = 210001,
  COMBAT_TYPE_OFFICER_2 = 210002,
  COMBAT_TYPE_OFFICER_3 = 210003,
  COMBAT_TYPE_OFFICER_4 = 210004,
  COMBAT_TYPE_OFFICER_5 = 210005,
  /** battles of city wars */
  COMBAT_TYPE_GCZ = 301,
  /** saved teams for city wars, and city-war battles that are only shown to the player */
  COMBAT_TYPE_SCZ = 302,
  /** friendly fight against another player, started from his profile */
  COMBAT_TYPE_QIECUO = 501,
  /** fight for the position that another player holds in the legion, started from his profile */
  COMBAT_TYPE_JOBCHALLENGE = 601,
  /** battles of the dynasty campaign */
  COMBAT_TYPE_DYNASTY_PVE = 602,
  COMBAT_TYPE_ESCORT = 605,
  COMBAT_TYPE_ESCORT2 = 606,
  /** teams for legion missions */
  COMBAT_TYPE_LEGION_TASK = 800,
  /** saved teams of the multi-team setup window and the limited-time arena */
  COMBAT_TYPE_XUNBAO_GODOFWAR_DYNASTY = 888,
  /** the elite stages of the game mode "endless trial" */
  COMBAT_TYPE_WJ_ELITE = 906,
  /** a battle with a time limit; no code uses this type */
  COMBAT_TYPE_TIMED = 122,
}
