/**
 * Meaning of the values in `actParam` of a skill, in their order. Rates are per 10000. The table check rejects rows in
 * which a value is missing, or in which an `attribute`, a `buff` or a `skill` does not exist. Values in [ ] are
 * optional.
 */
export const ACTION_PARAMETERS: Readonly<Record<string, string>> = {
  /** `ignored` is the share of the target's defence that is ignored. The last value is not used. */
  atk: 'ignored, rate, plus, [0]',
  copydmg: 'rate',
  lastatk: '0, rate',
  flashmove: '',
  /**
   * `place`: 1 is before the target, 2 behind it. The rates are shares of the caster's attributes. `figure`: id of the
   * unit that it looks like, "trigger" for the unit that triggered the skill, or 0.
   */
  callHero: 'summon, place, distance, atkRate, defRate, maxhpRate, seconds, figure',
  /** The buff's own parameters follow, see `BUFF_PARAMETERS`. */
  addbuff: 'buff, time',
  addblessing: 'rate',
  changehp_blessing: 'rate',
  openbaoku: 'most',
  /** `owner` of the attribute: 0 is the caster, 1 the target. */
  changehp: 'owner, attribute, rate, plus',
  exchangehprate: '',
  /** `harm`: 0 removes good buffs, 1 bad buffs, 2 both. A `count` of 99 removes all of them. */
  removebuff: 'harm, buffs, count',
  atk_by_remove: 'buffs, rate',
  exebuff: 'buff, rate',
  relxcdtime: 'seconds',
  everysec_change: 'rate, milliseconds',
  getskill: 'skill',
  addrate: 'skills, plus',
  addskillcount: 'skills, plus',
  /** `place`: index of the changed value in the `actParam` of the other skill, from 0. */
  changeskill: 'skill, place, value',
  /** `whole`: 0 divides the damage among the targets. */
  release_atk: 'whole, rate',
  changeprop: 'attribute, rate, plus',
  addmark: 'mark, count',
  rebirth: 'rate',
  callteamdead: 'rate',
  changehp_dmg: 'rate',
};

/**
 * Meaning of the parameters after a buff's key and time, by the buff's key. Buffs whose `addfunc` is "propchange" take
 * a rate and a flat value.
 */
export const BUFF_PARAMETERS: Readonly<Record<string, string>> = {
  // Prohibitions. `levels`: a target that is more levels above the caster does not get the buff.
  nopower: 'levels',
  norecover: 'levels',
  norecover_tag: 'buff',
  nobuf: 'buffs',
  offsetbuff: 'buffs',
  hprate_nocrit: 'hprate',

  // Effects of every tick
  fire: 'attribute, rate, plus',
  poison: 'rate, plus',
  blood: 'rate, plus',
  regrow: 'rate, plus',
  morale: 'rate, plus',
  dread: 'rate, plus',
  sneer: 'range, count',
  aim_time: 'hero',
  doctor: 'attribute, rate, plus',
  dragon_changehp: 'drawn, rate',
  secloss_hp: 'lost, attribute, rate, plus',

  // Changes of attributes while a condition holds
  dynamicbuff: 'step, attribute, rate, plus',
  dyn_compare: 'operator, attribute, rate, plus',
  /**
   * `kind`: 0 counts heroes, 1 soldiers, 2 both. `mode`: with 1 the bonus grows with the number of counted units,
   * otherwise it shrinks.
   */
  dyn_num: 'kind, range, side, mode, attribute, rate, plus',
  onbuffprop: 'buffs, attribute, rate, plus',

  // Buffs that strengthen skills, other buffs, summoned units or morale. `place`: which parameter of the other buff is
  // raised; 1 is the first one after that buff's key and time.
  str_skill: 'skill, rate, plus',
  str_buff: 'buffs, place, rate, plus',
  strbuff_onbuff: 'buff, place, rate, plus',
  str_summon: 'attribute, rate, plus',
  strpowerdmg: 'rate, plus',
  powerchange: 'rate, plus',
  power_share: 'rate',
  transbuff: 'harm, buffs',
  markadd: 'count, skill',

  // Healing
  changehpcount: 'rate, plus',
  suckinghp: 'rate',
  addhp_rate: 'rate, plus',
  dechp_rate: 'rate, plus',
  myrecoverchange: 'rate, plus',
  delayrebirth: 'rate',
  addbaoku: 'rate, plus',

  // Damage that the holder deals
  dmg_country: 'country, rate, plus',
  dmg_job: 'jobs, rate, plus',
  dmg_sex: 'sex, rate, plus',
  aim: 'hero, rate',
  fracture: 'rate, plus',
  ranstr: 'skill, lowest, highest',
  bdmg_normalatk: 'chance, rate',
  dmg_crit: 'rate',
  addatk_dmg: 'rate, most',
  changehp_atk: 'every, rate',

  // Damage that the holder takes
  lijie: 'attribute, rate, plus',
  debdmg_job: 'jobs, rate, plus',
  debdmg_from: 'types, summoned, rate, plus',
  record_debdmg: 'rate, hits',
  easydmg_onbuff: 'buff, rate',
  rehurt: 'rate, plus',
  cdmg: 'rate',
  converge: 'rate',
  turnso: 'rate',
  movedmg: 'rate',
  shield_share: 'share, taken',

  // Shields. Without an attribute they use `maxhp`.
  shield_protect: '[attribute], rate, plus',
  shield_flashmove: '[attribute], rate, plus',
  shield_bomb: '[attribute], rate, plus, blast',
  shield_blessing: 'attribute, rate, plus',
  shield_dragon: 'attribute, rate, plus',
  shield_recover: 'attribute, rate, plus',
  shield_record: 'rate',
  shield_overhp: 'rate, plus',
  shield_limit: 'most',
  shield_limit_recover: 'most, rate',
};
