import { SoundType } from '../../core/SoundType';
import { TemplateReader } from '../../core/TemplateReader';
import { platform } from '../../engine/Platform';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';

export const FALL_SOUND = 206;

/** Ids of sounds by the name of the effect with which they are played. */
const SOUNDS_OF_EFFECTS: Record<string, number> = {
  slash: 201,
  thrust: 202,
  rush_strike: 202,
  arrow: 203,
  venom: 203,
  arrow_hit: 204,
  heavy_hit: 204,
  shield: 205,
  ward: 205,
  fire: 207,
  joint_fire: 207,
  full_fire: 207,
  fire_hit: 207,
  phoenix: 207,
  ice: 208,
  frost_bolt: 208,
  joint_ice: 208,
  frost_hit: 208,
  venom_hit: 204,
  full_phalanx: 202,
  full_spears: 202,
  full_spear: 202,
  full_testudo: 205,
  full_sand: 212,
  full_crown: 213,
  full_decree: 213,
  full_desert: 213,
  stun: 209,
  joint_stun: 209,
  heal: 210,
  revive: 210,
  power_release: 211,
  bare_blade: 201,
  avenge: 204,
  manners: 204,
  retort: 205,
  thunder: 209,
  salt: 212,
  cross_cut: 214,
  thousand_cuts: 214,
  piece_blade: 214,
  sweep: 215,
  rend: 216,
  grudge: 216,
  last_word: 216,
};

/** Least time in ms between two battle cries, so that the voices do not overlap. */
const MS_BETWEEN_CRIES = 2500;
let lastCry = -Infinity;

/** Plays the battle cry of a hero who prepares his power skill (which needs full morale). */
export function playCry(heroId: number): void {
  const now = platform.now();
  if (now - lastCry < MS_BETWEEN_CRIES) return;
  lastCry = now;
  QF_SoundManager.playHeroShowSound(heroId);
}

export const playBattleSound = (id: number): unknown => QF_SoundManager.playSoundAudio(SoundType.HERO, id);

/** Id of the sound with which an effect is played, if it has one. */
export function soundOfEffect(effectId: number | string): number | undefined {
  const name = TemplateReader.getTemplateById(TemplateReader.EFFECT, effectId)?.name;
  return SOUNDS_OF_EFFECTS[String(name)];
}

export function playSoundOfEffect(effectId: number | string): void {
  const sound = soundOfEffect(effectId);
  if (sound) playBattleSound(sound);
}
