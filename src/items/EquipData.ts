import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { ceilSafe } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import type { Messages } from '../proto/gen/messages';
import type { Reply } from '../proto/Proto';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';

type WireSuit = Messages['ProtoSmithy.QuickEquip'];

/** One attribute text, read. */
export interface ParsedAttribute {
  prop: string;
  /** A share: 500 per 10000 is 0.05. */
  Per: number;
  base: number;
  type: string;
}

/** An attribute summed over several sources. */
export interface SummedAttribute extends Omit<ParsedAttribute, 'prop'> {
  name: string;
  value: number;
  id: number | string;
}

export interface SuitBonus {
  suitTab: number;
  tempSuitId: number;
  quality: number;
  num: number;
}

/** What one place of a suit holds: a piece, its level, and the gem whose kind has the same number. */
interface SuitSlot {
  equip?: BagItem;
  intensify?: number;
  stone?: number;
}

/** Slots by number, and the resonance of the whole suit. */
interface LordSuit {
  slots: Map<number, SuitSlot>;
  resonance: number;
}

type Sums = Record<string, ParsedAttribute>;
interface SuitSums {
  objProp: Sums;
  arrProp: SummedAttribute[];
  suitProps: SuitBonus[];
}

const POSITIONS = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
const BONUS_COUNTS = [2, 4, 6, 8];
const PER = 10000;
const NO_ATTRIBUTE = '-1';

/** The equipment that the player's lord wears, in several suits, and what it is worth. */
export class EquipData {
  private static _inst: EquipData | null = null;
  static readonly EQUIP_POS_ALL = 0;
  static readonly RED_EQUIP_ENTER = 1;
  static readonly SuitProp = new Map<number, Record<number, Record<number, string[]>>>();

  /** The functions that open the suits. */
  readonly m_suitArr: number[] = [FunctionManageIdx.LORD, FunctionManageIdx.EQUIP_INTENSIFY, FunctionManageIdx.GEM];
  m_curSelectSuitId = 0;
  openSuitId: number[] = [];
  haveInit = false;
  lastEquip: number[] = [];
  curEquipCount = 0;
  readonly m_suitEquipMap = new Map<number, LordSuit>();
  readonly m_mapSuitProps = new Map<number, SuitSums>();
  /** The best bonus of each set and number of pieces, over all suits. */
  m_mapAllActSuitProps = new Map<number, Map<number, SuitBonus>>();
  private totals: SuitSums = { objProp: {}, arrProp: [], suitProps: [] };

  static get inst(): EquipData {
    return (EquipData._inst ??= new EquipData());
  }

  receiveLogin(): void {}

  initData(): void {}

  clearData(): void {
    this.m_suitEquipMap.clear();
    this.m_mapSuitProps.clear();
    this.m_mapAllActSuitProps.clear();
    this.totals = { objProp: {}, arrProp: [], suitProps: [] };
    this.haveInit = false;
    this.curEquipCount = 0;
    this.openSuitId = [];
  }

  // What the server tells

  init({ quickEquip }: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
    this.haveInit = true;
    this.openSuitId = [];
    for (const suit of quickEquip) this.recoverEquip(suit);
    this.m_mapAllActSuitProps.clear();
    this.suitIds.forEach((suit) => this.updatePropsBySuitId(suit));
    const objProp: Sums = {};
    for (const suit of this.m_mapSuitProps.values()) for (const one of Object.values(suit.objProp)) this.updateProp(one, objProp);
    const suitProps = [...this.m_mapAllActSuitProps.values()].flatMap((counts) => [...counts.values()]);
    this.totals = { objProp, arrProp: summed(objProp), suitProps };
    this.curEquipCount = this.suitIds.reduce((count, suit) => count + this.worn(suit).length, 0);
    GameEventManager.event(GameEventType.LORD_UPDATE_EQUIP);
  }

  recoverEquip(wire: WireSuit): void {
    const slots = new Map<number, SuitSlot>();
    const at = (key: string) => {
      const number = Number(key);
      if (!slots.has(number)) slots.set(number, {});
      return slots.get(number)!;
    };
    for (const [position, piece] of Object.entries(wire.equips)) at(position).equip = BagData.changeItemData(null, bagItemOf(piece));
    for (const [kind, gem] of Object.entries(wire.stoneIds)) at(kind).stone = Number(gem);
    for (const [position, level] of Object.entries(wire.partInfo)) at(position).intensify = Number(level);
    this.openSuitId.push(Number(wire.suitId));
    this.m_suitEquipMap.set(Number(wire.suitId), { slots, resonance: wire.resonaceLevel });
  }

  // Suits

  private get suitIds(): number[] {
    return this.m_suitArr.map((_, i) => i + 1);
  }

  isOpenBySuitId(suit = 1, prompt = false): boolean {
    const id = this.m_suitArr[(suit || 1) - 1];
    if (!id) return false;
    return prompt ? ManageBasis.FunctionManage.IsOpenAndPrompt(id) : ManageBasis.FunctionManage.IsOpen(id);
  }

  getLordEquipBySuitId(suit = this.m_curSelectSuitId): LordSuit | undefined {
    return this.m_suitEquipMap.get(suit);
  }

  private slot(suit: number, number: number): SuitSlot | undefined {
    return this.m_suitEquipMap.get(suit)?.slots.get(number);
  }

  private worn(suit: number): { position: number; piece: BagItem }[] {
    return [...(this.m_suitEquipMap.get(suit)?.slots ?? [])].flatMap(([position, { equip }]) => (equip ? [{ position, piece: equip }] : []));
  }

  getCurSuitEquip(suit: number, position: number): BagItem | undefined {
    return this.slot(suit, position)?.equip;
  }

  getCurSuitIntensify(suit: number, position: number): number {
    return this.slot(suit, position)?.intensify ?? 0;
  }

  getCurSuitResonance(suit: number): number {
    return this.m_suitEquipMap.get(suit)?.resonance ?? 0;
  }

  getCurSuitStone(suit: number, kind: number): number {
    return this.slot(suit, kind)?.stone ?? 0;
  }

  getIntensifyId(suit: number, position: number): number {
    return 10000 * suit + this.getCurSuitIntensify(suit, position) + 1;
  }

  getResonanceProp(suit: number, level: number): string[] | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRELATION, 1000 * suit + level + 1) as { prop?: unknown } | undefined;
    return row && EquipData.parseProp(String(row.prop ?? ''));
  }

  isGemOpen(suit: number): boolean {
    return this.isOpenBySuitId(suit) && ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.GEM);
  }

  // Sums

  updatePropsBySuitId(suit: number): void {
    if (!this.isOpenBySuitId(suit)) return;
    const suitProps = this.getSuitPropsBySuitId(suit);
    const objProp: Sums = {};
    for (const { piece } of this.worn(suit)) {
      const texts = [...EquipData.parseEquipProp(piece).prop, ...piece.randProp.map((random) => random.prop)];
      for (const text of texts) this.updateProp(EquipData.StringParAttributes(text), objProp);
    }
    this.m_mapSuitProps.set(suit, { objProp, arrProp: summed(objProp), suitProps });
  }

  /** For 2, 4, 6 and 8 pieces of a set the best quality that so many reach. */
  getSuitPropsBySuitId(suit: number): SuitBonus[] {
    const sets = new Map<number, number[]>();
    for (const { piece } of this.worn(suit)) {
      const set = Math.floor(piece.itemID / 10) % 100;
      sets.set(set, [...(sets.get(set) ?? []), Number(piece.temItem?.quality ?? 0)]);
    }
    const bonuses: SuitBonus[] = [];
    for (const [tempSuitId, qualities] of [...sets].sort(([a], [b]) => a - b)) {
      qualities.sort((a, b) => b - a);
      for (const num of BONUS_COUNTS) {
        if (qualities.length < num) break;
        const bonus = { suitTab: suit, tempSuitId, quality: qualities[num - 1], num };
        bonuses.push(bonus);
        this.updateAllActSuitProp(bonus);
      }
    }
    return bonuses;
  }

  updateAllActSuitProp(bonus: SuitBonus): void {
    let counts = this.m_mapAllActSuitProps.get(bonus.tempSuitId);
    if (!counts) this.m_mapAllActSuitProps.set(bonus.tempSuitId, (counts = new Map()));
    const best = counts.get(bonus.num);
    if (!best || bonus.quality > best.quality) counts.set(bonus.num, bonus);
  }

  getCurSuitPropIsAct(suit: number, set: number, _quality: number, pieces: number): boolean {
    return suit === 0 || this.m_mapAllActSuitProps.get(set)?.get(pieces)?.suitTab === suit;
  }

  /** What the levels of the places add; 0 is all suits. With another player's suit, his. */
  getIntensifyPropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
    const sums: Sums = {};
    for (const id of suit ? [suit] : this.suitIds) {
      for (let position = 1; position <= POSITIONS; position++) {
        if (other ? !other.equips[position] : !this.getCurSuitEquip(id, position)) continue;
        const level = other ? Number(other.partInfo[position] ?? 0) : this.getCurSuitIntensify(id, position);
        const row = TemplateReader.getTemplateById(TemplateReader.EQUIPPOSITION, 10000 * id + level + 1) as Record<string, unknown> | undefined;
        for (const text of EquipData.parseProp(String(row?.[`prop${position}`] ?? ''))) this.updateProp(EquipData.StringParAttributes(text), sums);
      }
    }
    return summed(sums);
  }

  /** Only a whole suit resonates. */
  getResonancePropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
    const sums: Sums = {};
    for (const id of suit ? [suit] : this.suitIds) {
      const pieces = other ? Object.keys(other.equips).length : this.worn(id).length;
      if (pieces < POSITIONS) continue;
      const texts = this.getResonanceProp(id, other ? other.resonaceLevel : this.getCurSuitResonance(id)) ?? [];
      for (const text of texts) this.updateProp(EquipData.StringParAttributes(text), sums);
    }
    return summed(sums);
  }

  getPropforProp(suit: number): SummedAttribute[] {
    return (suit ? this.m_mapSuitProps.get(suit)?.arrProp : this.totals.arrProp) ?? [];
  }

  getPropforSuit(suit: number): SuitBonus[] {
    return (suit ? this.m_mapSuitProps.get(suit)?.suitProps : this.totals.suitProps) ?? [];
  }

  getEquipProp(key: string): SummedAttribute | undefined {
    return this.totals.arrProp.find((one) => one.name === key);
  }

  updateProp(attribute: ParsedAttribute, sums: Sums): void {
    const key = `${attribute.prop}_${attribute.type}`;
    const known = sums[key];
    if (!known) sums[key] = { ...attribute };
    else {
      known.Per += attribute.Per;
      known.base += attribute.base;
    }
  }

  // Attribute texts: "key_per10000_flat_kind"

  static StringParAttributes(text: string): ParsedAttribute {
    const [prop, per, base, type = ''] = text.split('_');
    return { prop, Per: (Number(per) || 0) / PER, base: Number(base) || 0, type };
  }

  static StringToAttributes(text: string): { name: string; Per: string; base: string } {
    const { prop, Per, base, type } = EquipData.StringParAttributes(text);
    const signed = (value: number) => (value > 0 ? `+${value}` : String(value));
    return {
      name: (type ? TemplateReader.getPropNameByType(type) : '') + TemplateReader.getPropertyToName(prop),
      Per: Per ? `${signed(Math.round(Per * PER) / 100)}%` : '', base: base ? signed(base) : '',
    };
  }

  static parseProp(text: string): string[] {
    return text.split(',').filter(Boolean);
  }

  /** The fixed attributes of a piece, or of its row's data. */
  static parseEquipProp(equip: unknown): { prop: string[] } {
    const data = typeof equip === 'object' && equip ? (equip as BagItem).temItem?.data : equip;
    return { prop: EquipData.parseProp(String(data ?? '').split(';')[0]) };
  }

  static parseSuitProp(set: number): Record<number, Record<number, string[]>> {
    const known = EquipData.SuitProp.get(set);
    if (known) return known;
    const bonuses: Record<number, Record<number, string[]>> = {};
    for (const entry of String(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.prop ?? '').split(';').filter(Boolean)) {
      const [quality, pieces, texts = ''] = entry.split('-');
      ((bonuses[Number(quality)] ??= {})[Number(pieces)] ??= []).push(...EquipData.parseProp(texts));
    }
    EquipData.SuitProp.set(set, bonuses);
    return bonuses;
  }

  static sortProp(a: SummedAttribute, b: SummedAttribute): number {
    const place = ({ type, name }: SummedAttribute) => {
      const id = Number(TemplateReader.getPropertyOfId(name));
      if (!id) report(`no attribute ${TemplateReader.getPropNameByType(type)}${name}`);
      return id || Infinity;
    };
    const [one, two] = [place(a), place(b)];
    return one === two ? 0 : one - two;
  }

  // Random attributes

  getPropMaxAndMin(group: number | string, ranges: Record<string, { min: number; max: number; prop: string; type: string }>): void {
    for (const row of TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group)) {
      if (String(row.property) === NO_ATTRIBUTE) continue;
      const [min, max] = String(row.percent).split(':').map(Number);
      const range = (ranges[`${row.property}_${row.range}`] ??= { min, max, prop: String(row.property), type: String(row.range) });
      range.min = Math.min(range.min, min);
      range.max = Math.max(range.max, max);
    }
  }

  parseRandeProp(itemId: number): Record<string, { min: number; max: number; prop: string; type: string }> {
    const ranges = {};
    const groups = String(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.data ?? '').split(';')[1] ?? '';
    for (const group of new Set(EquipData.parseProp(groups))) this.getPropMaxAndMin(group, ranges);
    return ranges;
  }

  /** The nearer a roll is to its most, the nearer its colour is to the piece's own. */
  getRandPropColor(itemId: number, text: string): string {
    const [prop, per, , type = ''] = text.split('_');
    const range = this.parseRandeProp(itemId)[`${prop}_${type}`];
    const quality = Number(TemplateReader.getTemplateById(TemplateReader.ITEM, itemId)?.quality ?? 1);
    let step = 1;
    if (range) while (step < quality && Number(per) - range.min > ((range.max - range.min) * step) / quality) step++;
    return ComFunConfig.getColorOfQuality(step);
  }

  rendMaxProp(groups: readonly (number | string)[]): { isMax: boolean; prop: string }[] {
    const counts = new Map<string, number>();
    for (const group of groups) counts.set(String(group), (counts.get(String(group)) ?? 0) + 1);
    return [...counts].flatMap(([group, count]) => ComFunConfig.randArrayValue(TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group), count)
      .map((row) => ({ isMax: true, prop: [row.property, String(row.percent).split(':')[1], 0, row.range].join('_') })));
  }

  /** Leads to the window of the bag where the lord is dressed. */
  jumpSetEquip(): void {}

  getRedByRedType(_kind: number): boolean {
    return false;
  }
}

function bagItemOf(piece: Messages['ProtoSmithy.Equipment']): Parameters<typeof BagData.changeItemData>[1] {
  const propStr = piece.prop.map(({ prop, isMax }) => `${prop}_${isMax}`).join(',');
  return { equipUid: piece.equipUid, itemId: piece.itemId, num: 1n, propStr, tab: piece.tab } as never;
}

function summed(sums: Sums): SummedAttribute[] {
  return Object.values(sums)
    .map(({ prop, Per, base, type }) => ({ name: prop, base, Per, type, value: ceilSafe(base * (1 + Per)), id: TemplateReader.getPropertyOfId(prop) }))
    .sort((a, b) => Number(a.id) - Number(b.id));
}
