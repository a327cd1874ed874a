import type { BattleBuffData } from './BattleBuffData';
import type { BattleBuffParams } from './BattleBuffParams';
import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import { BattleBuffConfig } from './BattleBuffConfig';
import { BuffPlayData, type BuffPlayProp } from './BuffPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { Row } from './types';

/** Script of a buff. Runs when the buff is added or removed, in its ticks, or at another event of the battle. */
export type BuffScript = (
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
) => void;

/**
 * Returns a value that is added to the current change of hit points. Damage is negative, so a positive value reduces
 * it.
 */
export type HpScript = (
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
  change: number,
  attacker: BattleUnitData | undefined,
  hit: SkillPlayData | undefined,
) => number;

/** Returns a change of the damage that the buff's holder deals. */
export type AtkScript = (buff: BattleBuffData, context: BattleBuffParams) => number;

/** Reads a parameter as a whole number: the digits before the first other character. */
export function whole(value: string | number | undefined): number {
  return typeof value === 'number' ? Math.trunc(value) : Number.parseInt(value ?? '', 10) || 0;
}

export function number(value: string | number | undefined): number {
  return Number(value ?? 0) || 0;
}

/** Reads an attribute by its name in the tables. */
export function attribute(unit: BattleUnitData, name: string | number): number {
  return Number((unit as Row)[name]) || 0;
}

export function addAttribute(unit: BattleUnitData, name: string | number, change: number): void {
  (unit as Row)[name] = attribute(unit, name) + change;
}

export function effect(play: BuffPlayData[], unit: BattleUnitData, buff: BattleBuffData, prop: BuffPlayProp): void {
  play.push(BuffPlayData.create(unit.index, BattleBuffConfig.BUFF_PLAY_EFFECT, buff, prop));
}
