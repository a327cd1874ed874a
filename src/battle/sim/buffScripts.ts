import type { BattleBuffData } from './BattleBuffData';
import type { BattleBuffParams } from './BattleBuffParams';
import type { BattleData } from './BattleData';
import type { BattleProcessControler } from './BattleProcessControler';
import type { BattleUnitData } from './BattleUnitData';
import { BattleBuffConfig } from './BattleBuffConfig';
import { BuffPlayData, type BuffPlayProp } from './BuffPlayData';
import type { SkillPlayData } from './SkillPlayData';
import type { Row } from './types';

/** Runs when a buff comes, goes, ticks, or at one of the events that name it. */
export type BuffScript = (
  controller: BattleProcessControler,
  battle: BattleData,
  unit: BattleUnitData,
  buff: BattleBuffData,
  play: BuffPlayData[],
) => void;

/** Gives a change that is added to the running hp change; damage is negative. */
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

/** Gives a change of the damage that the buff's holder is dealing. */
export type AtkScript = (buff: BattleBuffData, context: BattleBuffParams) => number;

/** A parameter as a whole number: the digits up to the first other character. */
export function whole(value: string | number | undefined): number {
  return typeof value === 'number' ? Math.trunc(value) : Number.parseInt(value ?? '', 10) || 0;
}

export function number(value: string | number | undefined): number {
  return Number(value ?? 0) || 0;
}

/** Attributes are named by the tables. */
export function attribute(unit: BattleUnitData, name: string | number): number {
  return Number((unit as Row)[name]) || 0;
}

export function addAttribute(unit: BattleUnitData, name: string | number, change: number): void {
  (unit as Row)[name] = attribute(unit, name) + change;
}

export function effect(play: BuffPlayData[], unit: BattleUnitData, buff: BattleBuffData, prop: BuffPlayProp): void {
  play.push(BuffPlayData.create(unit.index, BattleBuffConfig.BUFF_PLAY_EFFECT, buff, prop));
}
