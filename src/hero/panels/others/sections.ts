import { ComFunConfig } from '../../../core/ComFunConfig';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { Text } from '../../../core/texts';
import { addProp, propText, type Sums } from '../../../court/artifactRules';
import { scoreRowId, STEPS_PER_STAR } from '../../../court/scoreRules';
import type { UiComponent, UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { BagData } from '../../../items/BagData';
import { EquipData } from '../../../items/EquipData';
import { setBonuses } from '../../../items/equipRules';
import { suitName } from '../../../items/names';
import { parseEquipProp, parseProp } from '../../../items/equipTexts';
import type { Messages } from '../../../generated/proto/messages';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { HeroData } from '../../heroes/HeroData';
import { TacticalData } from '../../tactics/TacticalData';
import { fitTo } from '../detail/fitTo';
import { type AttributeLine, attributeLines, showAttributes } from '../phantom/cards';
import { LevelBadge } from '../shared/skillCell';
import { stack } from './stack';

type Suit = Messages['ProtoSmithy.QuickEquip'];

/** What the details describe. Tactics have the same values in the column `type`. */
export enum UnitKind {
  HERO = 1,
  TROOPS,
}

/** Height of the note that a section shows if it has no lines. */
const NOTE_HEIGHT = 36;
/** Where the lists of a section begin, below its title. */
const TACTICS_TOP = 46;
const DRUM_TOP = 42;
/** Where the bonuses of a suit begin, below its pieces and gems. */
const BONUSES_TOP = 306;
/** Distance between the skills of a military rank and its attributes. */
const GAP_BELOW_SKILLS = 10;

/** Shows attributes in the last list of a section, or a note if there are none. */
function showLastList(page: Page, list: UiList, lines: readonly AttributeLine[]): void {
  const isEmpty = lines.length === 0;
  page.m_comBase.setPage('c_info', isEmpty);
  showAttributes(list, lines);
  if (isEmpty) list.height = NOTE_HEIGHT;
  else list.resizeToFit();
  fitTo(page, list);
}

/** Formats a sum in the way tables write an attribute: "name_share_value_type", with the share in ten-thousandths. */
const attributeText = ({ name, Per, base, type = '' }: { name: string; Per: number; base: number; type?: string }) =>
  `${name}_${Math.round(Per * 1e4)}_${base}_${type}`;

/** A section that only lists bonuses. */
export class HeroDetailAddProp extends Page<'Hero3/com_info_list'> {
  constructor() {
    super('Hero3/com_info_list');
  }

  show(texts: readonly unknown[]): boolean {
    const lines = attributeLines(texts);
    showLastList(this, this.view.getChild('list_text'), lines);
    return lines.length > 0;
  }
}

/** The skills of a legion and their bonuses. */
export class HeroDetailLegion extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /** Lists what each skill of another player's legion gives him. `levels` has the levels by the id of the skill. */
  show(levels: Readonly<Record<number, number>>): boolean {
    const lines = Object.entries(levels).flatMap(([id, level]) => {
      const [bonus] = attributeLines([TemplateReader.getLegionLevelById(id, level)?.prop]);
      const skill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, id);
      // Skills that only help in battles have no attribute. Their level is shown instead.
      const value = bonus?.value ?? TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(level);
      return skill ? [{ title: skill.name, value }] : [];
    });
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** The attributes that the game feature "teaching" raises, in the order in which they are listed. */
const PropertySortMap = ['atk', 'def', 'maxhp', 'crit', 'critdmg', 'decrit', 'hit', 'dodge', 'spd', 'atkspd'];

/**
 * Attributes such as critical damage are always percentages. If the server has sent a fixed value for one of them, adds
 * this value to the share.
 */
function asShare(entry: string): string {
  const [name, share, flat, kind] = entry.split('_');
  return HeroData.newPropByPercent[name] ? [name, Number(share) + Number(flat), 0, kind].join('_') : entry;
}

/** Section with the attributes that another player has gained by the game feature "teaching". */
export class HeroDetailTeach extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /**
   * Lists the attributes in the order of `PropertySortMap`, then all others. `text` has the form "name_share_value,…".
   */
  show(text: string): boolean {
    // Attributes such as critical damage are always shown as percentages.
    const attributes = splitList(text).map(asShare);
    const nameOf = (attribute: string) => attribute.split('_')[0];
    const sorted = PropertySortMap.map((name) => attributes.filter((attribute) => nameOf(attribute) === name));
    const others = attributes.filter((attribute) => !PropertySortMap.includes(nameOf(attribute)));
    const lines = [...sorted, others].flatMap((group) => attributeLines(group));
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** Number of posts at court. Each gives a power that has its own level. */
const POSTS = 5;
const ALPHA_WITHOUT_POWER = 0.35;
type PowerCell = UiOf<'Hero3/com_minister.list_minister_item'>;
type PowerRow = RowOf<typeof TemplateReader.MINISTERPOWER>;

/** Section with another player's levels in the powers of the posts at court, and the attributes that they give. */
export class HeroDetailMinisterPower extends Page<'Hero3/com_minister'> {
  constructor() {
    super('Hero3/com_minister');
  }

  /**
   * Shows the player's powers, the best one first, and the attributes `prop` that they give together. `minister` has
   * the row ids of the reached levels.
   */
  show({ minister, prop }: Messages['ProtoHero.OtherMinisterPower']): boolean {
    const powers = Object.values(minister)
      .flatMap((id) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id) ?? [])
      .sort((a, b) => b.grade - a.grade || b.star - a.star || a.item - b.item);
    const highestGrade = TemplateReader.getTemplateArray(TemplateReader.MINISTERPOWER).at(-1)?.grade;
    const list = this.view.getChild('list_minister');
    list.itemRenderer = (index: number, cell: PowerCell) => {
      const power = powers.at(index);
      // The highest grade has only one level, so stars would say nothing.
      const hasStars = power?.grade !== highestGrade;
      drawPower(cell, power, hasStars);
    };
    list.numItems = POSTS;
    showLastList(this, this.view.getChild('list_text2'), attributeLines(prop));
    return powers.length > 0 || prop.length > 0;
  }
}

/** Shows the power of a post at court; a pale cell if `power` is undefined. */
function drawPower(cell: PowerCell, power: PowerRow | undefined, hasStars: boolean): void {
  const { item: post = 1, name = '', star = 0 } = power ?? {};
  cell.setPage('c_type', post - 1);
  cell.alpha = power ? 1 : ALPHA_WITHOUT_POWER;
  cell.getChild('text_name').text = name;
  cell.getChild('com_star').visible = hasStars;
  cell.getChild('com_star').setPage('c_star', star);
}

type Tactic = Messages['ProtoTactical.TacticalInfo'];
/** Numbers of the sites (positions for one unit) of a tactic. The id of a site is the tactic's id plus its number. */
const SITES_OF_TACTIC = [1, 2, 3, 4, 5];
/** Pages of the controller `is_show`. */
enum Site {
  OCCUPIED,
  EMPTY,
  LOCKED,
}

const methodRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.METHOD, id);

/**
 * Another player's tactics (formations that give attributes) for heroes or for troops, and the units placed in them.
 */
export class HeroDtailsTactical extends Page<'Hero3/com_method'> {
  constructor() {
    super('Hero3/com_method');
  }

  /** Lists the tactics for heroes or for troops, and below them the attributes that they give together. */
  show(allTactics: readonly Tactic[], kind: UnitKind): boolean {
    const { view } = this;
    const tactics = allTactics.filter(({ tid }) => methodRow(tid)?.type === kind);
    const list = view.getChild('list_method');
    list.itemRenderer = (index: number, card: UiOf<'Hero3/com_method.list_method_item'>) =>
      this.drawTactic(tactics[index], card, kind);
    list.numItems = tactics.length;
    const attributes = tactics.flatMap((tactic) => TacticalData.getAryPropByTactical(tactic));
    const attributeList = view.getChild('list_text2');
    showAttributes(attributeList, attributeLines(attributes.map(attributeText)));
    const hasAttributes = attributeList.numItems > 0;
    view.setPage('c_info', !hasAttributes);
    stack(this, TACTICS_TOP, list, attributeList);
    return tactics.length > 0;
  }

  /** Shows a tactic with its level, its skill and its five sites. */
  private drawTactic(
    { tid, lv, star, siteInfos }: Tactic,
    card: UiOf<'Hero3/com_method.list_method_item'>,
    kind: UnitKind,
  ): void {
    const method = methodRow(tid)!;
    const isUnlocked = !!lv;
    card.getChild('title').text = isUnlocked
      ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, method.name, lv)
      : method.name;
    card.getChild('lod').url = ResConfig.getTacticalIcon(method.icon);
    const levelRow = TemplateReader.getTemplateById(TemplateReader.METHOD_ITEM, `${tid}${lv}${star}`);
    // `maxlv0` is the level at which the skill of a locked tactic is shown.
    const skillLevel = isUnlocked ? (levelRow?.skilllv ?? 1) : method.maxlv0;
    ComSlot.setComSlot(card.getChild('com_slot_skill'), `${ComSlot.SKILL}:${method.skill}:${skillLevel}`);
    const sites = card.getChild('list_hero');
    sites.itemRenderer = (index: number, place: UiOf<'Hero3/com_method.list_method_item.list_hero_item'>) =>
      drawSite(siteInfos[tid + SITES_OF_TACTIC[index]], place, kind);
    sites.numItems = SITES_OF_TACTIC.length;
  }
}

/**
 * Shows a site of a tactic with the hero or troop type on it. `site` is undefined if the player has not unlocked it.
 */
function drawSite(
  site: Tactic['siteInfos'][number] | undefined,
  place: UiOf<'Hero3/com_method.list_method_item.list_hero_item'>,
  kind: UnitKind,
): void {
  if (!site) {
    place.setPage('is_show', Site.LOCKED);
    return;
  }
  const isOccupied = num(site.uid) !== 0;
  place.setPage('is_show', isOccupied ? Site.OCCUPIED : Site.EMPTY);
  if (!isOccupied) return;
  const slotKind = kind === UnitKind.HERO ? ComSlot.HERO : ComSlot.ARMY;
  const slot = place.getChild('comSlot');
  ComSlot.setComSlot(slot, `${slotKind}:${site.id}:${site.lv}`, true, site.star).setOnClick(false);
}

/** Numbers of the voices of a musical score. Each step of the score activates one voice after the other. */
const VOICES = [1, 2, 3, 4, 5, 6] as const;

/** Pages of the controller `c_info`: what a section about a war drum contains. */
enum DrumContent {
  ALL,
  DRUM_ONLY = 2,
  NO_SKILLS,
}

function drumContent(hasScoreAttributes: boolean, hasSkills: boolean): DrumContent {
  if (hasSkills) return DrumContent.ALL;
  return hasScoreAttributes ? DrumContent.NO_SKILLS : DrumContent.DRUM_ONLY;
}

/** What a player has reached in a musical score of his war drum. */
interface Score {
  completedSteps: number;
  /** Whether each voice is active in the step after the completed ones. */
  voices: boolean[];
}

/** Reads musical scores, "steps:voices,…". `voices` has a digit for each voice, 1 if it is active. */
function readScores(text: string): Score[] {
  return splitList(text).map((entry) => {
    const [steps, voices = ''] = entry.split(':');
    return { completedSteps: Number(steps), voices: [...voices].map((digit) => Number(digit) > 0) };
  });
}

/** Reads a war drum, "stars_unused_scores" or "stars_scores". A player without one has 0 stars. */
function readDrum(text: string): { star: number; scores: Score[] } {
  const [star, middle, last] = text.split('_');
  return { star: Number(star), scores: readScores(last || middle) };
}

const scoreRow = (score: number, step: number) =>
  TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(score, step));

/**
 * Sum of the attributes that musical scores give. At each step of a score, every voice gives an attribute as soon as it
 * is active. A completed step has all voices and gives a further attribute, `upprop`.
 */
function scoreAttributes(scores: readonly Score[]): Sums {
  const sums: Sums = new Map();
  const add = (attributes: unknown) => splitList(attributes).forEach((attribute) => addProp(sums, attribute));
  scores.forEach(({ completedSteps, voices }, score) => {
    for (let step = 1; step <= completedSteps; step++) {
      const row = scoreRow(score, step);
      for (const voice of VOICES) add(row?.[`prop${voice}`]);
      add(row?.upprop);
    }
    const currentRow = scoreRow(score, completedSteps + 1);
    const activeVoices = VOICES.filter((voice) => voices[voice - 1]);
    for (const voice of activeVoices) add(currentRow?.[`prop${voice}`]);
  });
  return sums;
}

/** The skills of musical scores. A score has a skill when it has reached its first star. */
function scoreSkills(scores: readonly Score[]): { skill: number | undefined; stars: number }[] {
  return scores
    .map(({ completedSteps }, score) => ({
      skill: scoreRow(score, Math.max(completedSteps, 1))?.skill,
      stars: Math.floor(completedSteps / STEPS_PER_STAR),
    }))
    .filter(({ skill, stars }) => stars && skill);
}

/** The war drum of another player, with the attributes and skills of its musical scores. */
export class HeroDetailMusic extends Page<'Hero3/com_music'> {
  constructor() {
    super('Hero3/com_music');
  }

  /**
   * Shows the stars and attributes of the drum, then the attributes and skills of its musical scores. Returns false for a
   * player without a war drum. `text` is explained at `readDrum`.
   */
  show(text: string): boolean {
    const { star, scores } = readDrum(text);
    const hasDrum = star > 0;
    if (!hasDrum) return false;
    const { view } = this;
    view.getChild('com_drum_star').setPage('c_star', star);
    const drumList = view.getChild('list_text2');
    const scoreList = view.getChild('list_text');
    showAttributes(drumList, attributeLines([TemplateReader.getTemplateById(TemplateReader.ZHANGU, star)?.prop]));
    showAttributes(scoreList, attributeLines([propText(scoreAttributes(scores))]));
    const skillList = this.showSkills(scoreSkills(scores));
    view.setPage('c_info', drumContent(scoreList.numItems > 0, skillList.numItems > 0));
    stack(this, DRUM_TOP, drumList, scoreList, skillList);
    return true;
  }

  /** Lists the skills that the musical scores give, each with its stars. Returns the list. */
  private showSkills(skills: ReturnType<typeof scoreSkills>): UiList {
    const list = this.view.getChild('list_music_info');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_music.list_music_info_item'>) => {
      const { skill, stars } = skills[index];
      ComSlot.setComSlot(item.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${stars}`, false);
      item.getChild('com_star').setPage('c_star', stars);
    };
    list.numItems = skills.length;
    return list;
  }
}

/** Section with the military rank of another player, and the skills that this rank and all lower ranks give. */
export class HeroDetailMilitaryRank extends Page<'Hero3/com_rank'> {
  constructor() {
    super('Hero3/com_rank');
  }

  /** Shows the skills of the ranks up to `rankId`, and the attributes of this rank. */
  show(rankId: number): boolean {
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, rankId);
    const ranksWithSkill = TemplateReader.getTemplateArray(TemplateReader.MILITARY).filter(
      ({ id, skill }) => skill && id <= rankId,
    );
    const skills = this.view.getChild('list_skill1');
    skills.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      const { skill, skilllv } = ranksWithSkill[index];
      ComSlot.createEx(slot, {
        type: GameDataConfig.COST_TYPE_SKILL,
        itemID: skill,
        itemValue: skilllv,
        isClick: true,
      });
      slot.setPage('c_lv', LevelBadge.HIDDEN);
    };
    skills.numItems = ranksWithSkill.length;
    const attributeList = this.view.getChild('list_text');
    attributeList.y = ranksWithSkill.length ? skills.y + skills.height + GAP_BELOW_SKILLS : skills.y;
    showLastList(this, attributeList, attributeLines([rank?.prop]));
    return true;
  }
}

/** Pages of the controller `c_state`: the slot for a phantom card. */
enum PhantomSlot {
  EMPTY,
  WORN,
  LOCKED = 3,
}

/** The phantom cards that a hero or troop type wears. They change its appearance and attributes. */
export class HeroDetailPhantom extends Page<'Hero3/com_phantom'> {
  constructor() {
    super('Hero3/com_phantom');
  }

  /**
   * Shows the slots with their phantom cards, and the attributes that the cards give. `text` has the form
   * "slot,open,card,skin;…", with one entry for each slot.
   */
  show(text: string): boolean {
    const slots = splitList(text, ';').map((slot) => {
      const [, open, card, skin] = slot.split(',');
      return { isOpen: open === 'true', hasCard: Number(card) > 0, skin };
    });
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_phantom.list_item_item'>) => {
      const { isOpen, hasCard, skin } = slots[index];
      const emptySlot = isOpen ? PhantomSlot.EMPTY : PhantomSlot.LOCKED;
      item.setPage('c_state', hasCard ? PhantomSlot.WORN : emptySlot);
      if (hasCard) ComSlot.setComSlot(item.getChild('btn_Phantom'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`);
    };
    list.numItems = slots.length;
    const attributes = slots.map(({ skin }) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin)?.prop);
    showLastList(this, this.view.getChild('list_prop'), attributeLines(attributes));
    return true;
  }
}

/**
 * A line for each attribute that a set of equipment gives for wearing several of its pieces. Each line names the set and
 * the number of pieces.
 */
function bonusLines({ set, quality, num: pieceCount, isActive }: ReturnType<typeof bonusesOf>[number]) {
  const setName = TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? '';
  const countText = TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[pieceCount]);
  const attributes = EquipData.parseSuitProp(set)[quality]?.[pieceCount] ?? [];
  return attributes.map((attribute) => {
    const [attributeLine] = attributeLines([attribute]);
    return {
      ...attributeLine,
      name: `${setName} ${countText}`,
      color: ComFunConfig.getColorOfQuality(quality),
      isActive,
    };
  });
}

/** Pages of the controller `c_on`. */
enum BonusLine {
  BRIGHT,
  PALE,
}

/** Traits of the shown hero or troop type. Some attributes only help units of one job, country or sex. */
export interface UnitTraits {
  job: number;
  country: number;
  sex?: number;
}

const piecesOf = ({ equips }: Suit) => Object.values(equips).map((piece) => BagData.changeItemData(null, piece));

/**
 * The bonuses that each suit gives for wearing several pieces of the same set. If several suits have the same bonus, it
 * is active only in the suit where its quality is best. If the qualities are equal, it is active in the first of these
 * suits.
 */
export function bonusesOf(suits: readonly Suit[]) {
  const bonuses = suits.flatMap(bonusesOfSuit);
  const isActive = ({ set, num: pieceCount, quality, suitId }: (typeof bonuses)[number]) => {
    const sameBonuses = bonuses.filter((other) => other.set === set && other.num === pieceCount);
    const bestQuality = Math.max(...sameBonuses.map((other) => other.quality));
    const activeBonus = sameBonuses.find((other) => other.quality === bestQuality)!;
    return quality === bestQuality && activeBonus.suitId === suitId;
  };
  return bonuses.map((bonus) => ({ ...bonus, isActive: isActive(bonus) }));
}

function bonusesOfSuit(suit: Suit) {
  const pieces = piecesOf(suit).map(({ itemID, temItem }) => ({ itemId: itemID, quality: Number(temItem?.quality) }));
  return setBonuses(pieces).map((bonus) => ({ ...bonus, suitId: suit.suitId }));
}

/**
 * Attributes of all equipment and gems in the player's suits that help a unit with these traits, as
 * "name_share_value_type".
 */
function equipmentAttributes(suits: readonly Suit[], { job, country, sex = 0 }: UnitTraits): string[] {
  const pieces = suits.flatMap(piecesOf);
  const gems = suits.flatMap(stonesOf);
  const attributesOfPieces = pieces.flatMap((piece) => [
    ...parseEquipProp(piece).prop,
    ...piece.randProp.map(({ prop }) => prop),
  ]);
  const attributesOfGems = gems.flatMap((id) =>
    parseProp(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.data ?? ''),
  );
  // `type` says which units an attribute helps.
  const typedAttributes = [...attributesOfPieces, ...attributesOfGems].map((text) => ({
    text,
    type: EquipData.StringParAttributes(text).type,
  }));
  return ComFunConfig.filtrateProp(typedAttributes, job, country, sex).map(({ text }) => text);
}

/** The equipment of another player, suit by suit, and the sum of its attributes. */
export class HeroDtailsEquip extends Page<'Hero3/com_equip'> {
  private suits: readonly Suit[] = [];
  /** Called when the section has changed its height. */
  onResized: () => void = () => {};

  constructor() {
    super('Hero3/com_equip');
    const tabs = this.view.getChild('list_tab');
    tabs.on('clickitem', this, () => {
      this.showSuit(tabs.selectedIndex);
      this.onResized();
    });
  }

  /** Shows a tab for each suit, and the attributes of all suits that help a unit with these traits. */
  show(suits: readonly Suit[], traits: UnitTraits): boolean {
    this.suits = suits;
    const tabs = this.view.getChild('list_tab');
    tabs.itemRenderer = (index: number, tab: UiOf<'Hero3/com_equip.list_tab_item'>) =>
      void (tab.getChild('title').text = suitName(suits[index].suitId));
    tabs.numItems = suits.length;
    tabs.selectedIndex = 0;
    showAttributes(this.view.getChild('list_text2'), attributeLines(equipmentAttributes(suits, traits)));
    this.showSuit(0);
    return true;
  }

  /** Shows one suit: its pieces and gems, and the bonuses for sets, for the levels of its places and for resonance. */
  private showSuit(index: number): void {
    const { view } = this;
    const suit = this.suits[index];
    this.showPieces(suit);
    this.showGems(suit);
    this.showBonuses(suit.suitId);
    const levelBonuses = EquipData.inst.getIntensifyPropforSuit(suit.suitId, suit);
    showAttributes(view.getChild('list_position'), attributeLines(levelBonuses.map(attributeText)));
    const resonanceBonuses = EquipData.inst.getResonancePropforSuit(suit.suitId, suit);
    showAttributes(view.getChild('list_relation'), attributeLines(resonanceBonuses.map(attributeText)));
    view.getChild('text_title5').text = TemplateReader.getLanguageById2(Text.RESONANCE_LEVEL, suit.resonaceLevel);
    stack(
      this,
      BONUSES_TOP,
      [view.getChild('text_title2'), view.getChild('list_prop')],
      [view.getChild('text_title3'), view.getChild('list_text2')],
      [view.getChild('text_title4'), view.getChild('list_position')],
      [view.getChild('text_title5'), view.getChild('list_relation')],
    );
  }

  /** Shows the places of a suit: their pieces and levels. A tap on a piece opens its details. */
  private showPieces({ equips, partInfo: placeLevels }: Suit): void {
    const list = this.view.getChild('list_icon1');
    list.itemRenderer = (index: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
      const place = index + 1;
      const piece = equips[place];
      slot.offAll(this);
      if (!piece) return ComSlot.clear(slot);
      const item = BagData.changeItemData(null, piece);
      const intensify = placeLevels[place] ?? 0;
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${item.itemID}:0`)
        .setOnClick(false)
        .setNum(intensify ? `+${intensify}` : '');
      slot.onClick(this, () => openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { ...item, isShare: true, intensify }));
    };
    list.numItems = GameDataConfig.LORD_EQUIPPOSITION_COUNT;
  }

  /** Shows the sockets of a suit. Each kind of gem has its own. */
  private showGems({ stoneIds }: Suit): void {
    const list = this.view.getChild('list_icon2');
    list.itemRenderer = (index: number, slot: UiComponent) => {
      const gem = stoneIds[index + 1];
      if (gem) ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${gem}:0`);
      else ComSlot.clear(slot);
    };
    list.numItems = GameDataConfig.STONE_TYPE_COUNT;
  }

  /**
   * Lists the bonuses that a suit gives for wearing several pieces of the same set. A bonus is pale if it is active in
   * another suit instead.
   */
  private showBonuses(suitId: number): void {
    const bonusesOfThisSuit = bonusesOf(this.suits).filter((bonus) => bonus.suitId === suitId);
    const lines = bonusesOfThisSuit.flatMap(bonusLines);
    const list = this.view.getChild('list_prop');
    list.itemRenderer = (index: number, line: UiOf<'Hero3/com_equip.list_prop_item'>) => {
      const { name, title, value, color, isActive } = lines[index];
      line.setPage('c_on', isActive ? BonusLine.BRIGHT : BonusLine.PALE);
      line.getChild('text_suitname').text = name;
      line.getChild('text_suitname').color = color;
      line.getChild('text_name0').text = title;
      line.getChild('text_prop0').text = value;
    };
    list.numItems = lines.length;
  }
}

/** Item ids of the gems that are set in a suit. */
export const stonesOf = ({ stoneIds }: Suit): number[] => Object.values(stoneIds).filter(Boolean);
