/*
 * Keeps the suits that the lord wears and sums up what they are worth. `init` takes them from the
 * server, rebuilds the slots, sums the attributes of the pieces by suit, picks the best set
 * bonuses over the suits, adds up the totals and announces the change last. Those sums are stored
 * and come from pieces alone; what levels and resonance add is worked out anew at each call, so
 * `setIntensify` need not touch them. Attribute texts are split by `parseProp`, read by
 * `StringParAttributes`, merged by `updateProp` and listed by `summed`.
 */
import { percent, propName } from '../core/attr';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { ceilSafe } from '../core/num';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { report } from '../engine/report';
import type { Messages } from '../proto/gen/messages';
import type { Reply } from '../proto/Proto';
import { BagData } from './BagData';
import type { BagItem } from './BagItem';
import { intensifyRowId, readSetBonuses, resonanceRowId, setBonuses, SUIT_FUNCTIONS } from './equipRules';
import { itemRow } from './itemRow';

type WireSuit = Messages['ProtoSmithy.QuickEquip'];

/** One attribute text, read. */
export interface ParsedAttribute {
  /**
   * The attribute's key as it stands in the text, not the name that is shown.
   */
  prop: string;
  /** A share: 500 per 10000 is 0.05. */
  Per: number;
  /**
   * The flat amount, to which the share is applied in `summed`.
   */
  base: number;
  /**
   * Blank for the kind that helps everybody; otherwise the kind as it is written in the text.
   */
  type: string;
}

/** An attribute summed over several sources. */
export interface SummedAttribute extends Omit<ParsedAttribute, 'prop'> {
  /**
   * Still the key of the attribute; `propName` makes the shown name from it and the type.
   */
  name: string;
  /**
   * The flat amount raised by the share and rounded up.
   */
  value: number;
  /**
   * Taken from the table of attributes, and the order in which `summed` sorts.
   */
  id: number | string;
}

/**
 * A bonus that a suit has reached: `suitTab` is the suit, `tempSuitId` the set whose pieces give
 * it, and `num` the number of pieces that it needs.
 */
export interface SuitBonus {
  suitTab: number;
  tempSuitId: number;
  quality: number;
  num: number;
}

/** What one place of a suit holds: a piece, its level, and the gem whose kind has the same number. */
export interface SuitSlot {
  equip?: BagItem;
  intensify?: number;
  stone?: number;
}

/** Slots by number, and the resonance of the whole suit. */
export interface LordSuit {
  /**
   * A number gets an entry only once it has a piece, a level or a gem, so readers must expect it
   * to be missing.
   */
  slots: Map<number, SuitSlot>;
  resonance: number;
}

/**
 * Keyed by attribute and kind, as `updateProp` builds the key.
 */
type Sums = Record<string, ParsedAttribute>;
/**
 * The same shape serves one suit and the total. `objProp` is for lookups and further adding,
 * `arrProp` holds the same sums as a sorted list.
 */
interface SuitSums {
  objProp: Sums;
  arrProp: SummedAttribute[];
  suitProps: SuitBonus[];
}

const POSITIONS = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
const PER = 10000;
/**
 * Rows of random attributes with this property give nothing, and `rollsOf` drops them.
 */
const NO_ATTRIBUTE = '-1';
/** The kind of an attribute that helps everybody. */
const EVERYBODY = '0';

/** The equipment that the player's lord wears, in several suits, and what it is worth. */
export class EquipModel {
  /**
   * Stands for no particular place; real places count from 1.
   */
  static readonly EQUIP_POS_ALL = 0;
  /**
   * Bonus texts by set, quality and number of pieces. They come from the tables and not from the
   * player, so `clearData` leaves them.
   */
  static readonly SuitProp = new Map<number, Record<number, Record<number, string[]>>>();

  /** The functions that open the suits. */
  readonly m_suitArr = SUIT_FUNCTIONS;
  /** Labels of the bonuses, by the number of pieces that they need. */
  readonly txtSuiNum: Record<number, TextId> = { 2: 4001092, 4: 4001094, 6: 4001096, 8: 4001098 };
  /**
   * Suits count from 1; 0 means that none is selected.
   */
  m_curSelectSuitId = 0;
  openSuitId: number[] = [];
  haveInit = false;
  lastEquip: number[] = [];
  /**
   * Pieces worn in all suits together, as counted by the last `init`.
   */
  curEquipCount = 0;
  readonly m_suitEquipMap = new Map<number, LordSuit>();
  readonly m_mapSuitProps = new Map<number, SuitSums>();
  /** The best bonus of each set and number of pieces, over all suits. */
  m_mapAllActSuitProps = new Map<number, Map<number, SuitBonus>>();
  private totals: SuitSums = { objProp: {}, arrProp: [], suitProps: [] };
  /** What the best bonuses of all sets add up to. */
  suitPropSum: SummedAttribute[] = [];

  receiveLogin(): void {}

  clearData(): void {
    this.m_suitEquipMap.clear();
    this.m_mapSuitProps.clear();
    this.m_mapAllActSuitProps.clear();
    this.totals = { objProp: {}, arrProp: [], suitProps: [] };
    this.suitPropSum = [];
    this.haveInit = false;
    this.curEquipCount = 0;
    this.openSuitId = [];
    this.lastEquip = [];
  }

  // What the server tells

  init({ quickEquip }: Reply<'ProtoSmithy_SmithyGetQuickSaveEquipReq'>): void {
    this.haveInit = true;
    // `recoverEquip` appends to this list, so it has to start empty.
    this.openSuitId = [];
    for (const suit of quickEquip) this.recoverEquip(suit);
    // Must be emptied before the suits are summed: `updateAllActSuitProp` replaces an entry only
    // by a higher quality, so the bonus of a piece since taken off would otherwise stay.
    this.m_mapAllActSuitProps.clear();
    this.suitIds.forEach((suit) => this.updatePropsBySuitId(suit));
    const objProp: Sums = {};
    // The sums of the suits are not altered here, because `updateProp` copies an attribute when it
    // first meets it.
    for (const suit of this.m_mapSuitProps.values())
      for (const one of Object.values(suit.objProp)) this.updateProp(one, objProp);
    // A set bonus counts once for the same number of pieces, however many suits reach it, and in
    // its best quality.
    const suitProps = [...this.m_mapAllActSuitProps.values()].flatMap((counts) => [...counts.values()]);
    this.totals = { objProp, arrProp: summed(objProp), suitProps };
    this.suitPropSum = this.sumOfBonuses(suitProps);
    this.curEquipCount = this.suitIds.reduce((count, suit) => count + this.wornPieces(suit).length, 0);
    // Sent last, so that listeners already read the new sums and count.
    GameEventManager.event(GameEventType.LORD_UPDATE_EQUIP);
  }

  /**
   * Builds the record from nothing, so a piece, level or gem that is not in the message is gone
   * afterwards.
   */
  recoverEquip(wire: WireSuit): void {
    const slots = new Map<number, SuitSlot>();
    // Pieces, gems and levels arrive in three separate lists. Whichever names a number first
    // creates its slot, and the others add to it.
    const at = (key: string) => {
      const number = Number(key);
      if (!slots.has(number)) slots.set(number, {});
      return slots.get(number)!;
    };
    for (const [position, piece] of Object.entries(wire.equips)) {
      // A piece without a row in the item table is reported and left out, while the rest of the
      // suit is still read.
      const equip = BagData.changeItemData(null, piece);
      if (equip.temItem) at(position).equip = equip;
      else report(`suit ${wire.suitId} holds an unknown piece ${piece.itemId}`);
    }
    for (const [kind, gem] of Object.entries(wire.stoneIds)) at(kind).stone = Number(gem);
    for (const [position, level] of Object.entries(wire.partInfo)) at(position).intensify = Number(level);
    this.openSuitId.push(Number(wire.suitId));
    // The id is made a number because a Map treats "1" and 1 as different keys.
    this.m_suitEquipMap.set(Number(wire.suitId), { slots, resonance: wire.resonaceLevel });
  }

  // Suits

  get suitIds(): number[] {
    // A suit's id is its index in `m_suitArr` plus one, so the order of that array must not
    // change.
    return this.m_suitArr.map((_, i) => i + 1);
  }

  /** Without a suit: whether the lord wears equipment at all, which begins with the first one. */
  isOpenBySuitId(suit = 1, prompt = false): boolean {
    // An id outside the list, 0 included, counts as closed.
    const id = this.m_suitArr[suit - 1];
    if (!id) return false;
    return prompt ? ManageBasis.FunctionManage.IsOpenAndPrompt(id) : ManageBasis.FunctionManage.IsOpen(id);
  }

  getLordEquipBySuitId(suit = this.m_curSelectSuitId): LordSuit | undefined {
    return this.m_suitEquipMap.get(suit);
  }

  private slot(suit: number, number: number): SuitSlot | undefined {
    return this.m_suitEquipMap.get(suit)?.slots.get(number);
  }

  wornPieces(suit: number): BagItem[] {
    // Slots with just a level or a gem are passed over.
    return [...(this.m_suitEquipMap.get(suit)?.slots.values() ?? [])].flatMap(({ equip }) => equip ?? []);
  }

  getCurSuitEquip(suit: number): LordSuit | undefined;
  getCurSuitEquip(suit: number, position: number): BagItem | undefined;
  getCurSuitEquip(suit: number, position?: number): LordSuit | BagItem | undefined {
    // Compared with `undefined` on purpose: position 0 is looked up as a slot and does not return
    // the whole suit.
    return position === undefined ? this.m_suitEquipMap.get(suit) : this.slot(suit, position)?.equip;
  }

  getCurSuitIntensify(suit: number, position: number): number {
    return this.slot(suit, position)?.intensify ?? 0;
  }

  getCurSuitResonance(suit: number): number {
    return this.m_suitEquipMap.get(suit)?.resonance ?? 0;
  }

  /** The gem in the slot of its kind, 0 for none; without a kind the suit itself. */
  getCurSuitStone(suit: number): LordSuit | undefined;
  getCurSuitStone(suit: number, kind: number): number;
  getCurSuitStone(suit: number, kind?: number): LordSuit | number | undefined {
    return kind === undefined ? this.m_suitEquipMap.get(suit) : (this.slot(suit, kind)?.stone ?? 0);
  }

  /** What an intensify step has changed. */
  setIntensify(suit: number, position: number, level: number, resonance: number): void {
    let record = this.m_suitEquipMap.get(suit);
    // Levels can arrive for a suit that has no record yet; it then starts without pieces.
    if (!record) this.m_suitEquipMap.set(suit, (record = { slots: new Map(), resonance }));
    record.resonance = resonance;
    // The copy keeps the piece and the gem of the slot and changes only the level.
    record.slots.set(position, { ...record.slots.get(position), intensify: level });
  }

  getIntensifyId(suit: number, position: number): number {
    return intensifyRowId(suit, this.getCurSuitIntensify(suit, position));
  }

  getNotWearEquipNumByFunid(position: number): number {
    return BagData.inst.getEquipArrayByPos(position).length;
  }

  getResonanceProp(suit: number, level: number): string[] | undefined {
    const row = TemplateReader.getTemplateById(TemplateReader.EQUIPRELATION, resonanceRowId(suit, level));
    // Without a row the result is `undefined` and not an empty list; the callers put in the empty
    // list themselves.
    return row && EquipModel.parseProp(String(row.prop ?? ''));
  }

  isGemOpen(suit: number): boolean {
    return this.isOpenBySuitId(suit) && ManageBasis.FunctionManage.IsOpen(FunctionManageIdx.GEM);
  }

  // Sums

  updatePropsBySuitId(suit: number): void {
    // A closed suit gets no sums, and its set bonuses do not compete for the best.
    if (!this.isOpenBySuitId(suit)) return;
    const suitProps = this.getSuitPropsBySuitId(suit);
    const objProp: Sums = {};
    for (const piece of this.wornPieces(suit)) {
      // Fixed and random attributes of a piece flow into the same sums.
      this.addTexts(
        [...EquipModel.parseEquipProp(piece).prop, ...piece.randProp.map((random) => random.prop)],
        objProp,
      );
    }
    this.m_mapSuitProps.set(suit, { objProp, arrProp: summed(objProp), suitProps });
  }

  getSuitPropsBySuitId(suit: number): SuitBonus[] {
    const pieces = this.wornPieces(suit).map(({ itemID, temItem }) => ({
      itemId: itemID,
      quality: Number(temItem?.quality),
    }));
    const bonuses = setBonuses(pieces).map(({ set, quality, num }) => ({
      suitTab: suit,
      tempSuitId: set,
      quality,
      num,
    }));
    // More than a reader: each call also enters the suit's bonuses among the best of all suits.
    for (const bonus of bonuses) this.updateAllActSuitProp(bonus);
    return bonuses;
  }

  private sumOfBonuses(bonuses: readonly SuitBonus[]): SummedAttribute[] {
    const sums: Sums = {};
    for (const { tempSuitId, quality, num } of bonuses) {
      const texts = EquipModel.parseSuitProp(tempSuitId)[quality]?.[num];
      // A bonus that the table lacks is reported and adds nothing; the others still count.
      if (texts) this.addTexts(texts, sums);
      else report(`set ${tempSuitId} has no bonus for ${num} pieces of quality ${quality}`);
    }
    return summed(sums);
  }

  updateAllActSuitProp(bonus: SuitBonus): void {
    let counts = this.m_mapAllActSuitProps.get(bonus.tempSuitId);
    if (!counts) this.m_mapAllActSuitProps.set(bonus.tempSuitId, (counts = new Map()));
    const best = counts.get(bonus.num);
    // On equal quality the first one stays. As `init` goes through the suits in ascending order,
    // suit 1 keeps a bonus that suit 2 reaches in the same quality, and loses it to a higher one.
    if (!best || bonus.quality > best.quality) counts.set(bonus.num, bonus);
  }

  getCurSuitPropIsAct(suit: number, set: number, _quality: number, pieces: number): boolean {
    // A bonus acts only in the suit that holds the best entry. In the view of all suits (0) it
    // always counts as active.
    return suit === 0 || this.m_mapAllActSuitProps.get(set)?.get(pieces)?.suitTab === suit;
  }

  /** What the levels of the places add; 0 is all suits. With another player's suit, his. */
  getIntensifyPropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
    const sums: Sums = {};
    // With `other`, pass the number of that suit, because it chooses the rows. With 0 the same
    // levels would be counted once for each suit.
    for (const id of suit ? [suit] : this.suitIds) {
      for (let position = 1; position <= POSITIONS; position++) {
        // A place keeps its level when it is empty, but the level gives nothing without a piece.
        if (other ? !other.equips[position] : !this.getCurSuitEquip(id, position)) continue;
        const level = other ? Number(other.partInfo[position] ?? 0) : this.getCurSuitIntensify(id, position);
        const row = TemplateReader.getTemplateById<string>(TemplateReader.EQUIPPOSITION, intensifyRowId(id, level));
        // The missing row is reported, and the place then adds nothing.
        if (!row) report(`no intensify level ${intensifyRowId(id, level)}`);
        this.addTexts(EquipModel.parseProp(String(row?.[`prop${position}`] ?? '')), sums);
      }
    }
    return summed(sums);
  }

  /** Only a whole suit resonates. */
  getResonancePropforSuit(suit = 1, other: WireSuit | null = null): SummedAttribute[] {
    const sums: Sums = {};
    for (const id of suit ? [suit] : this.suitIds) {
      const pieces = other ? Object.keys(other.equips).length : this.wornPieces(id).length;
      // One empty place is enough to lose the whole resonance bonus.
      if (pieces < POSITIONS) continue;
      this.addTexts(this.getResonanceProp(id, other ? other.resonaceLevel : this.getCurSuitResonance(id)) ?? [], sums);
    }
    return summed(sums);
  }

  getPropforProp(suit: number): SummedAttribute[] {
    // Suit 0 asks for the total. A suit that has not been summed gives an empty list.
    return (suit ? this.m_mapSuitProps.get(suit)?.arrProp : this.totals.arrProp) ?? [];
  }

  getPropforSuit(suit: number): SuitBonus[] {
    return (suit ? this.m_mapSuitProps.get(suit)?.suitProps : this.totals.suitProps) ?? [];
  }

  /** The lord's total of an attribute that helps everybody. */
  getEquipProp(key: string): ParsedAttribute | undefined {
    // The key ends in the underscore because the kind of such an attribute is blank: "atk" is
    // found under "atk_".
    return this.totals.objProp[`${key}_`];
  }

  protected addTexts(texts: readonly string[], sums: Sums): void {
    for (const text of texts) this.updateProp(EquipModel.StringParAttributes(text), sums);
  }

  updateProp(attribute: ParsedAttribute, sums: Sums): void {
    // The same attribute for two kinds stays two sums, since they do not help the same ones.
    const key = `${attribute.prop}_${attribute.type}`;
    const known = sums[key];
    // A copy, because the next attribute is added to it in place and the source may belong to
    // another sum.
    if (!known) sums[key] = { ...attribute };
    else {
      // Shares add up and do not multiply: 0.05 and 0.03 make 0.08.
      known.Per += attribute.Per;
      known.base += attribute.base;
    }
  }

  // Attribute texts: "key_per10000_flat_kind"

  static StringParAttributes(text: string): ParsedAttribute {
    // "7_500_120_2" gives key 7, share 0.05, flat 120 and kind 2. Without the last part, or with 0
    // there, the kind is blank. Unreadable numbers become 0.
    const [prop, per, base, type = EVERYBODY] = text.split('_');
    return { prop, Per: (Number(per) || 0) / PER, base: Number(base) || 0, type: type === EVERYBODY ? '' : type };
  }

  static StringToAttributes(text: string): { name: string; Per: string; base: string } {
    const { prop, Per, base, type } = EquipModel.StringParAttributes(text);
    // Negative values already carry their sign, so only the plus has to be added.
    const signed = (value: number) => (value > 0 ? `+${value}` : String(value));
    return {
      name: propName(prop, type),
      Per: Per ? `${signed(percent(Per))}%` : '',
      base: base ? signed(base) : '',
    };
  }

  static parseProp(text: string): string[] {
    return splitList(text);
  }

  /** The fixed attributes of a piece, or of its row's data. */
  static parseEquipProp(equip: unknown): { prop: string[] } {
    // Takes a bag item, whose row is then used, or the data text itself.
    const data = typeof equip === 'object' && equip ? (equip as BagItem).temItem?.data : equip;
    // Only the part before the first semicolon holds fixed attributes; `parseRandeProp` reads the
    // groups of random ones from the next part.
    return { prop: EquipModel.parseProp(String(data ?? '').split(';')[0]) };
  }

  static parseSuitProp(set: number): Record<number, Record<number, string[]>> {
    // Callers share the stored object, so they must not change it.
    const known = EquipModel.SuitProp.get(set);
    if (known) return known;
    const bonuses = readSetBonuses(String(TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.prop ?? ''));
    EquipModel.SuitProp.set(set, bonuses);
    return bonuses;
  }

  /** In the order of the attributes' table, where they stand by their names; unknown ones last. */
  static sortProp(
    this: void,
    a: Pick<SummedAttribute, 'name' | 'type'>,
    b: Pick<SummedAttribute, 'name' | 'type'>,
  ): number {
    const place = ({ type, name }: Pick<SummedAttribute, 'name' | 'type'>) => {
      // The table is searched by the shown name, so key and kind are first turned into that.
      const shown = propName(name, type);
      const [row] = TemplateReader.getTemplateByTextField(TemplateReader.PROPERTY, 'name', shown);
      if (!row) report(`no attribute is called "${shown}"`);
      // A finite number on purpose: two unknown attributes give a difference of 0, where Infinity
      // minus Infinity would give NaN and spoil the sorting.
      return row ? Number(row.id) : Number.MAX_SAFE_INTEGER;
    };
    return place(a) - place(b);
  }

  // Random attributes

  getPropMaxAndMin(
    group: number | string,
    ranges: Record<string, { min: number; max: number; prop: string; type: string }>,
  ): void {
    for (const row of rollsOf(group)) {
      // The text holds the least and the most of a roll, such as "100:500".
      const [min, max] = String(row.percent).split(':').map(Number);
      // The first row of an attribute and kind opens the range, and later ones can only widen it:
      // 100:300 and 200:500 make 100 to 500. Since the caller owns `ranges`, this works across
      // several groups, too.
      const range = (ranges[`${row.property}_${row.range}`] ??= {
        min,
        max,
        prop: String(row.property),
        type: String(row.range),
      });
      range.min = Math.min(range.min, min);
      range.max = Math.max(range.max, max);
    }
  }

  parseRandeProp(itemId: number): Record<string, { min: number; max: number; prop: string; type: string }> {
    const ranges = {};
    const groups = String(itemRow(itemId)?.data ?? '').split(';')[1] ?? '';
    // A group that is named twice does not change the range, so it is read once.
    for (const group of new Set(EquipModel.parseProp(groups))) this.getPropMaxAndMin(group, ranges);
    return ranges;
  }

  /** The nearer a roll is to its most, the nearer its colour is to the piece's own. */
  getRandPropColor(itemId: number, text: string): string {
    const [prop, per, , type = ''] = text.split('_');
    const range = this.parseRandeProp(itemId)[`${prop}_${type}`];
    const quality = Number(itemRow(itemId)?.quality ?? 1);
    const steps = range ? Array.from({ length: quality }, (_, i) => i + 1) : [];
    // The range is cut into as many equal steps as the quality has levels. For quality 4 and a
    // range of 100 to 500 a roll of 250 lies 150 above the least, which fits step 2 (up to 200),
    // and 500 reaches step 4. Without a range or a fitting step the colour is that of quality 1.
    const step = steps.find((k) => Number(per) - range.min <= ((range.max - range.min) * k) / quality);
    return ComFunConfig.getColorOfQuality(step ?? 1);
  }

  /** As many different rolls of each group as it is named, each at its most. */
  rendMaxProp(groups: readonly (number | string)[]): { isMax: boolean; prop: string }[] {
    const counts = new Map<string, number>();
    // Counted as text, so that 5 and "5" are the same group.
    for (const group of groups) counts.set(String(group), (counts.get(String(group)) ?? 0) + 1);
    // One draw per group with its full count, because separate draws could pick the same row
    // twice.
    return [...counts].flatMap(([group, count]) =>
      ComFunConfig.randArrayValue(rollsOf(group), count).map((row) => ({
        isMax: true,
        prop: [row.property, String(row.percent).split(':')[1], 0, row.range].join('_'),
      })),
    );
  }
}

/** What a group of random attributes can give. */
function rollsOf(group: number | string) {
  // Filtered here so that neither the ranges nor the best rolls contain a row without an
  // attribute.
  return TemplateReader.getTemplateByTextField(TemplateReader.RATEPROP, 'gp', group).filter(
    (row) => String(row.property) !== NO_ATTRIBUTE,
  );
}

/**
 * The share applies to the summed flat amount, not source by source: 100 and 200 flat with 0.05
 * and 0.03 give 300 * 1.08 = 324. A share without any flat amount has the value 0.
 */
function summed(sums: Sums): SummedAttribute[] {
  return Object.values(sums)
    .map(({ prop, Per, base, type }) => ({
      name: prop,
      base,
      Per,
      type,
      value: ceilSafe(base * (1 + Per)),
      id: TemplateReader.getPropertyOfId(prop),
    }))
    .sort((a, b) => Number(a.id) - Number(b.id));
}
