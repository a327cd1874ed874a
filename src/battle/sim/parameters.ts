/**
 * What the values in `actParam` of a skill mean, in their order. Rates are per 10000. The table check refuses rows that lack one,
 * or name an `attribute`, a `buff` or a `skill` that does not exist. Those in [ ] may be left out.
 */
export const ACTION_PARAMETERS: Readonly<Record<string, string>> = {
  /** Of the target's defence so much is ignored; the last one is not read. */
  atk: 'ignored, rate, plus, [0]',
  copydmg: 'rate',
  lastatk: '0, rate',
  flashmove: '',
  /** 1 places it before the target, 2 behind; the caster's attributes are its own by these rates. Figure: a unit's id, "trigger" or 0. */
  callHero: 'summon, place, distance, atkRate, defRate, maxhpRate, seconds, figure',
  /** Then come the buff's own parameters. */
  addbuff: 'buff, time',
  addblessing: 'rate',
  changehp_blessing: 'rate',
  openbaoku: 'most',
  /** Owner of the attribute: 0 the caster, 1 the target. */
  changehp: 'owner, attribute, rate, plus',
  exchangehprate: '',
  /** Harm: 0 good ones, 1 bad ones, 2 both. A count of 99 removes them all. */
  removebuff: 'harm, buffs, count',
  atk_by_remove: 'buffs, rate',
  exebuff: 'buff, rate',
  relxcdtime: 'seconds',
  everysec_change: 'rate, milliseconds',
  getskill: 'skill',
  addrate: 'skills, plus',
  addskillcount: 'skills, plus',
  /** Place counts from 0. */
  changeskill: 'skill, place, value',
  /** 0 splits it among the targets. */
  release_atk: 'whole, rate',
  changeprop: 'attribute, rate, plus',
  addmark: 'mark, count',
  rebirth: 'rate',
  callteamdead: 'rate',
  changehp_dmg: 'rate',
};

/** What stands behind a buff's key and time, by its key; those whose `addfunc` is "propchange" take a rate and a flat value. */
export const BUFF_PARAMETERS: Readonly<Record<string, string>> = {
  // Whom they hold off: those who are so many levels above the caster.
  nopower: 'levels',
  norecover: 'levels',
  norecover_tag: 'buff',
  nobuf: 'buffs',
  offsetbuff: 'buffs',
  hprate_nocrit: 'hprate',

  // With every tick.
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

  // For as long as something holds.
  dynamicbuff: 'step, attribute, rate, plus',
  dyn_compare: 'operator, attribute, rate, plus',
  /** Kind: 0 heroes, 1 soldiers, 2 both. Mode: 1 grows with their number, else it shrinks. */
  dyn_num: 'kind, range, side, mode, attribute, rate, plus',
  onbuffprop: 'buffs, attribute, rate, plus',

  // What makes others stronger; places count from 1, behind the time.
  str_skill: 'skill, rate, plus',
  str_buff: 'buffs, place, rate, plus',
  strbuff_onbuff: 'buff, place, rate, plus',
  str_summon: 'attribute, rate, plus',
  strpowerdmg: 'rate, plus',
  powerchange: 'rate, plus',
  power_share: 'rate',
  transbuff: 'harm, buffs',
  markadd: 'count, skill',

  // Heals.
  changehpcount: 'rate, plus',
  suckinghp: 'rate',
  addhp_rate: 'rate, plus',
  dechp_rate: 'rate, plus',
  myrecoverchange: 'rate, plus',
  delayrebirth: 'rate',
  addbaoku: 'rate, plus',

  // Damage that the holder deals.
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

  // Damage that the holder takes.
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

  // Shields; without an attribute by the hit points.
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
