import type { TableRow } from './types';

/**
 * Keys of the buff table, and lists of buffs that forbid an action or change a hit. Many buff scripts have the same
 * name as the key of their buff.
 */
export class BattleBuffConfig {
  static readonly BUFF_EFFECT_GOOD = 0;
  static readonly BUFF_EFFECT_BAD = 1;
  static readonly BUFF_EFFECT_ALL = 2;
  static readonly BUFF_EFFECT_DYNAMIC = 3;

  /** Value of `func` in the buff table: a new buff replaces the holder's buff of the same group. */
  static readonly BUFF_OVER = 1;
  /** Value of `type` in the buff table: the buff ends after `time` uses, not after `time` ticks. */
  static readonly BUFF_TYPE_COUNT = 1;

  static readonly REMOVE_TYPE_TIME = 1;
  static readonly REMOVE_TYPE_COVER = 2;
  static readonly REMOVE_TYPE_MAXLEVEL = 3;
  static readonly REMOVE_TYPE_TURN = 4;
  static readonly REMOVE_TYPE_ACTION = 5;
  static readonly REMOVE_TYPE_EXE = 6;
  static readonly REMOVE_TYPE_SHILD_ATK = 7;

  static readonly BUFF_PLAY_ADD = 1;
  static readonly BUFF_PLAY_DEL = 2;
  static readonly BUFF_PLAY_EFFECT = 3;

  static readonly BUFF_YUN = 'yun';
  static readonly BUFF_ICE = 'ice';
  static readonly BUFF_NOFOOT = 'nofoot';
  static readonly BUFF_SLEEP = 'sleep';
  static readonly BUFF_ABSORB = 'absorb';
  static readonly BUFF_CHARM = 'charm';
  static readonly BUFF_SILENCE = 'silence';
  static readonly BUFF_CHAOS = 'chaos';
  static readonly BUFF_NOPOWER = 'nopower';
  static readonly BUFF_NORECOVER = 'norecover';
  static readonly BUFF_NORECOVER_TAG = 'norecover_tag';
  static readonly BUFF_NOBUF = 'nobuf';
  static readonly BUFF_NO_CONTROL = 'no_control';
  static readonly BUFF_NO_CONTROL_NUM = 'no_control_num';
  static readonly BUFF_BAN_SHIELD = 'ban_shield';
  static readonly BUFF_OFFSETBUFF = 'offsetbuff';
  static readonly BUFF_MUSTDODGE = 'mustdodge';
  static readonly BUFF_MUSTCRITLX = 'mustcritlx';
  static readonly BUFF_MUSTCRITNORMAL = 'mustcritnormal';
  static readonly BUFF_NOCRIT = 'nocrit';
  static readonly BUFF_HPRATE_NOCRIT = 'hprate_nocrit';
  static readonly BUFF_NO_DMG = 'no_dmg';
  static readonly BUFF_TRUEDMG = 'truedmg';
  static readonly BUFF_FIRE = 'fire';
  static readonly BUFF_PREICE = 'preice';
  static readonly BUFF_POISON = 'poison';
  static readonly BUFF_BLOOD = 'blood';
  static readonly BUFF_ONBUFFPROP = 'onbuffprop';
  static readonly BUFF_STRPOWERDMG = 'strpowerdmg';
  static readonly BUFF_STR_SKILL = 'str_skill';
  static readonly BUFF_STR_BUFF = 'str_buff';
  static readonly BUFF_STRBUFF_ONBUFF = 'strbuff_onbuff';
  static readonly BUFF_TRANSBUFF = 'transbuff';
  static readonly BUFF_MARKADD = 'markadd';
  static readonly BUFF_RECOVERCOUNT = 'recovercount';
  static readonly BUFF_CHANGEHPCOUNT = 'changehpcount';
  static readonly BUFF_SUCKINGHP = 'suckinghp';
  static readonly BUFF_POWERCHANGE = 'powerchange';
  static readonly BUFF_POWER_SHARE = 'power_share';
  static readonly BUFF_MYRECOVERCHANGE = 'myrecoverchange';
  static readonly BUFF_LIJIE = 'lijie';
  static readonly BUFF_STR_SUMMON = 'str_summon';
  static readonly BUFF_DELAYREBIRTH = 'delayrebirth';
  static readonly BUFF_SHIELD_OVERHP = 'shield_overhp';
  static readonly BUFF_ADDATK_DMG = 'addatk_dmg';
  static readonly BUFF_CHANGEHP_ATK = 'changehp_atk';
  static readonly BUFF_SHIELD_DRAGON = 'shield_dragon';
  static readonly BUFF_RECORD_DEBDMG = 'record_debdmg';
  static readonly BUFF_SHARE_HP = 'share_hp';
  static readonly BUFF_CDMG = 'cdmg';
  static readonly BUFF_CONVERGE = 'converge';
  static readonly BUFF_DOCTOR = 'doctor';
  static readonly BUFF_MOVEDMG = 'movedmg';
  static readonly BUFF_REHURT = 'rehurt';
  static readonly BUFF_SHIELD_BOMB = 'shield_bomb';
  static readonly BUFF_SHIELD_SHARE = 'shield_share';
  static readonly BUFF_SHIELD_LIMIT_RECOVER = 'shield_limit_recover';
  static readonly BUFF_TURNSO = 'turnso';
  static readonly BUFF_DRAGON_CHANGEHP = 'dragon_changehp';
  static readonly BUFF_SHIELD_FLASHMOVE = 'shield_flashmove';
  static readonly BUFF_SHIELD_PROTECT = 'shield_protect';
  static readonly BUFF_SHIELD_BLESSING = 'shield_blessing';
  static readonly BUFF_ADDBAOKU = 'addbaoku';

  static readonly CONTROL_BUFF: readonly string[] = [
    'yun',
    'ice',
    'nofoot',
    'sleep',
    'absorb',
    'charm',
    'silence',
    'chaos',
  ];
  static readonly ShieldBuffArr: readonly string[] = [
    'shield_protect',
    'shield_flashmove',
    'shield_bomb',
    'shield_recover',
    'shield_record',
    'shield_overhp',
    'shield_blessing',
    'shield_dragon',
  ];
  /** Keys of the target's buffs that change a heal it receives. */
  static readonly AddHpBuffArr: readonly string[] = ['addhp_rate', 'dechp_rate'];

  static BUFF_NO_MOVE: Record<string, boolean> = {};
  static BUFF_NO_N_SKILL: Record<string, boolean> = {};
  static BUFF_NO_P_SKILL: Record<string, boolean> = {};
  static BUFF_NO_HURT: Record<string, boolean> = {};

  // The effects of buffs on a hit are computed in several stages. Each list contains the keys of the buffs whose
  // scripts run in one stage, in their order.
  static AtkAddBuffArr: string[] = [];
  static AtkBuffArr: string[] = [];
  static HurtAddBuffArr: string[] = [];
  static HurtBuffArr: string[] = [];
  static ShieldDealBuffArr: string[] = [];

  static initConfig(_rows: TableRow<'Buff'>[]): void {
    const set = (...keys: string[]): Record<string, boolean> =>
      Object.assign(Object.create(null), Object.fromEntries(keys.map((key) => [key, true])));
    BattleBuffConfig.BUFF_NO_MOVE = set('yun', 'ice', 'nofoot', 'sleep', 'absorb');
    BattleBuffConfig.BUFF_NO_N_SKILL = set('yun', 'ice', 'charm', 'sleep', 'absorb');
    BattleBuffConfig.BUFF_NO_P_SKILL = set('yun', 'ice', 'charm', 'sleep', 'absorb', 'silence', 'chaos');
    BattleBuffConfig.BUFF_NO_HURT = set();
  }
}
