import { ComFunConfig } from '../../../core/ComFunConfig';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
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
import { stack } from './templeSections';

type Suit = Messages['ProtoSmithy.QuickEquip'];

/** Height of the note that a section shows if it has no lines. */
const NOTE_HEIGHT = 36;

/** Shows attributes in the last list of a section, or a note if there are none. */
function showLastList(page: Page, list: UiList, lines: readonly AttributeLine[]): void {
  page.m_comBase.setPage('c_info', lines.length ? 0 : 1);
  showAttributes(list, lines);
  if (lines.length) list.resizeToFit();
  else list.height = NOTE_HEIGHT;
  fitTo(page, list);
}

/** Formats a sum in the way tables write an attribute: "name_share_value_type". */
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

  show(text: string): boolean {
    const rankOf = (entry: string) => PropertySortMap.indexOf(entry.split('_')[0]);
    const entries = splitList(text).map(asShare);
    const lines = [...PropertySortMap.keys(), -1].flatMap((rank) =>
      attributeLines(entries.filter((entry) => rankOf(entry) === rank)),
    );
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

const POSTS = 5;
const WITHOUT_POWER = 0.35;

/** Section with another player's levels in the powers of the posts at court, and the attributes that they give. */
export class HeroDetailMinisterPower extends Page<'Hero3/com_minister'> {
  constructor() {
    super('Hero3/com_minister');
  }

  show({ minister, prop }: Messages['ProtoHero.OtherMinisterPower']): boolean {
    const rows = Object.values(minister)
      .flatMap((id) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id) ?? [])
      .sort((a, b) => b.grade - a.grade || b.star - a.star || a.item - b.item);
    const top = TemplateReader.getTemplateArray(TemplateReader.MINISTERPOWER).at(-1)?.grade;
    const list = this.view.getChild('list_minister');
    list.itemRenderer = (index: number, cell: UiOf<'Hero3/com_minister.list_minister_item'>) => {
      const power = rows.at(index);
      cell.setPage('c_type', (power?.item ?? 1) - 1);
      cell.alpha = power ? 1 : WITHOUT_POWER;
      cell.getChild('text_name').text = power?.name ?? '';
      cell.getChild('com_star').visible = power?.grade !== top;
      cell.getChild('com_star').setPage('c_star', power?.star ?? 0);
    };
    list.numItems = POSTS;
    showLastList(this, this.view.getChild('list_text2'), attributeLines(prop));
    return rows.length > 0 || prop.length > 0;
  }
}

type Tactic = Messages['ProtoTactical.TacticalInfo'];
const SITES_OF_TACTIC = [1, 2, 3, 4, 5];
enum Site {
  HELD,
  EMPTY,
  CLOSED,
}

/**
 * Another player's tactics (formations that give attributes) for heroes or for troops, and the units placed in them.
 */
export class HeroDtailsTactical extends Page<'Hero3/com_method'> {
  constructor() {
    super('Hero3/com_method');
  }

  /** `type` is 1 for heroes and 2 for troops. */
  show(allTactics: readonly Tactic[], type: number): boolean {
    const { view } = this;
    const methodOf = (id: number) => TemplateReader.getTemplateById(TemplateReader.METHOD, id);
    const tactics = allTactics.filter(({ tid }) => methodOf(tid)?.type === type);
    const list = view.getChild('list_method');
    list.itemRenderer = (index: number, card: UiOf<'Hero3/com_method.list_method_item'>) => {
      const { tid, lv, star, siteInfos } = tactics[index];
      const method = methodOf(tid)!;
      const step = TemplateReader.getTemplateById(TemplateReader.METHOD_ITEM, `${tid}${lv}${star}`);
      card.getChild('title').text = lv
        ? TemplateReader.getLanguageById2(Text.NAME_AND_LEVEL, method.name, lv)
        : method.name;
      card.getChild('lod').url = ResConfig.getTacticalIcon(method.icon);
      const level = lv ? (step?.skilllv ?? 1) : method.maxlv0;
      ComSlot.setComSlot(card.getChild('com_slot_skill'), `${ComSlot.SKILL}:${method.skill}:${level}`);
      const sites = card.getChild('list_hero');
      sites.itemRenderer = (at: number, place: UiOf<'Hero3/com_method.list_method_item.list_hero_item'>) => {
        const siteInfo = siteInfos[tid + SITES_OF_TACTIC[at]];
        place.setPage('is_show', siteInfo ? (num(siteInfo.uid) ? Site.HELD : Site.EMPTY) : Site.CLOSED);
        if (siteInfo && num(siteInfo.uid))
          ComSlot.setComSlot(
            place.getChild('comSlot'),
            `${type === 1 ? ComSlot.HERO : ComSlot.ARMY}:${siteInfo.id}:${siteInfo.lv}`,
            true,
            siteInfo.star,
          ).setOnClick(false);
      };
      sites.numItems = SITES_OF_TACTIC.length;
    };
    list.numItems = tactics.length;
    const sums = tactics.flatMap((tactic) => TacticalData.getAryPropByTactical(tactic));
    const bonuses = view.getChild('list_text2');
    showAttributes(bonuses, attributeLines(sums.map(attributeText)));
    view.setPage('c_info', bonuses.numItems ? 0 : 1);
    stack(this, 46, list, bonuses);
    return tactics.length > 0;
  }
}

const PLACES = [1, 2, 3, 4, 5, 6] as const;

/** The war drum of another player, with the attributes and skills of its musical scores. */
export class HeroDetailMusic extends Page<'Hero3/com_music'> {
  constructor() {
    super('Hero3/com_music');
  }

  /**
   * `text` has the form "stars of the drum__steps:voices,…" with one entry for each musical score: the number of
   * completed steps, and a digit for each voice that says whether it is active in the next step.
   */
  show(text: string): boolean {
    const [star, middle, last] = text.split('_');
    if (!Number(star)) return false;
    const { view } = this;
    const scores = splitList(last || middle).map((entry) => {
      const [steps, voices = ''] = entry.split(':');
      return { steps: Number(steps), voices: [...voices].map(Number) };
    });
    const rowOf = (score: number, step: number) =>
      TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(score, step));
    const sums: Sums = new Map();
    const add = (props: unknown) => splitList(props).forEach((prop) => addProp(sums, prop));
    scores.forEach(({ steps, voices }, score) => {
      for (let step = 1; step <= steps; step++) {
        const row = rowOf(score, step);
        for (const place of PLACES) add(row?.[`prop${place}`]);
        add(row?.upprop);
      }
      for (const place of PLACES) if (voices[place - 1]) add(rowOf(score, steps + 1)?.[`prop${place}`]);
    });
    const skillsOfScores = scores
      .map(({ steps }, score) => ({
        stars: Math.floor(steps / STEPS_PER_STAR),
        skill: rowOf(score, Math.max(steps, 1))?.skill,
      }))
      .filter(({ stars, skill }) => stars && skill);
    view.getChild('com_drum_star').setPage('c_star', Number(star));
    const drumList = view.getChild('list_text2');
    const scoreList = view.getChild('list_text');
    const skills = view.getChild('list_music_info');
    showAttributes(drumList, attributeLines([TemplateReader.getTemplateById(TemplateReader.ZHANGU, star)?.prop]));
    showAttributes(scoreList, attributeLines([propText(sums)]));
    skills.itemRenderer = (index: number, item: UiOf<'Hero3/com_music.list_music_info_item'>) => {
      ComSlot.setComSlot(
        item.getChild('com_skill'),
        `${ComSlot.SKILL}:${skillsOfScores[index].skill}:${skillsOfScores[index].stars}`,
        false,
      );
      item.getChild('com_star').setPage('c_star', skillsOfScores[index].stars);
    };
    skills.numItems = skillsOfScores.length;
    view.setPage('c_info', skillsOfScores.length ? 0 : scoreList.numItems ? 3 : 2);
    stack(this, 42, drumList, scoreList, skills);
    return true;
  }
}

/** Page number of the UI controller "c_lv" that hides the level of a skill. */
const WITHOUT_LEVEL = 1;

/** Section with the military rank of another player, and the skills that this rank and all lower ranks give. */
export class HeroDetailMilitaryRank extends Page<'Hero3/com_rank'> {
  constructor() {
    super('Hero3/com_rank');
  }

  show(id: number): void {
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, id);
    const learned = TemplateReader.getTemplateArray(TemplateReader.MILITARY).filter((row) => row.skill && row.id <= id);
    const skills = this.view.getChild('list_skill1');
    skills.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      const { skill, skilllv } = learned[index];
      ComSlot.createEx(slot, {
        type: GameDataConfig.COST_TYPE_SKILL,
        itemID: skill,
        itemValue: skilllv,
        isClick: true,
      });
      slot.setPage('c_lv', WITHOUT_LEVEL);
    };
    skills.numItems = learned.length;
    const list = this.view.getChild('list_text');
    list.y = learned.length ? skills.y + skills.height + 10 : skills.y;
    showLastList(this, list, attributeLines([rank?.prop]));
  }
}

enum Place {
  EMPTY,
  WORN,
  LOCKED = 3,
}

/** The phantom cards that a hero or troop type wears. They change its appearance and attributes. */
export class HeroDetailPhantom extends Page<'Hero3/com_phantom'> {
  constructor() {
    super('Hero3/com_phantom');
  }

  /** `text` has the form "slot,open,card,skin;…", with one entry for each slot. */
  show(text: string): void {
    const places = splitList(text, ';').map((place) => place.split(','));
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_phantom.list_item_item'>) => {
      const [, open, card, skin] = places[index];
      item.setPage('c_state', Number(card) ? Place.WORN : open === 'true' ? Place.EMPTY : Place.LOCKED);
      if (Number(card)) ComSlot.setComSlot(item.getChild('btn_Phantom'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`);
    };
    list.numItems = places.length;
    const skins = places.map(([, , , skin]) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin)?.prop);
    showLastList(this, this.view.getChild('list_prop'), attributeLines(skins));
  }
}

/** The shown hero or troop type. Some attributes only help one job, country or sex. */
export interface ShownUnit {
  job: number;
  country: number;
  sex?: number;
}

const SUIT_TOP = 98;
const piecesOf = ({ equips }: Suit) => Object.values(equips).map((piece) => BagData.changeItemData(null, piece));

/**
 * The set bonuses of each suit. If several suits have the same bonus, it counts only in the suit where its quality is
 * best. If the qualities are equal, it counts in the first of these suits.
 */
export function bonusesOf(suits: readonly Suit[]) {
  const all = suits.flatMap((suit) =>
    setBonuses(
      piecesOf(suit).map(({ itemID, temItem }) => ({ itemId: itemID, quality: Number(temItem?.quality) })),
    ).map((bonus) => ({ ...bonus, suitId: suit.suitId })),
  );
  const isBest = ({ set, num: count, quality, suitId }: (typeof all)[number]) => {
    const same = all.filter((other) => other.set === set && other.num === count);
    const best = Math.max(...same.map((other) => other.quality));
    return quality === best && same.find((other) => other.quality === best)!.suitId === suitId;
  };
  return all.map((bonus) => ({ ...bonus, counts: isBest(bonus) }));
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

  show(suits: readonly Suit[], { job, country, sex = 0 }: ShownUnit): void {
    this.suits = suits;
    const tabs = this.view.getChild('list_tab');
    tabs.itemRenderer = (index: number, tab: UiOf<'Hero3/com_equip.list_tab_item'>) =>
      void (tab.getChild('title').text = suitName(suits[index].suitId));
    tabs.numItems = suits.length;
    tabs.selectedIndex = 0;
    const worn = suits.flatMap(piecesOf);
    const texts = [
      ...worn.flatMap((piece) => [...parseEquipProp(piece).prop, ...piece.randProp.map(({ prop }) => prop)]),
      ...suits
        .flatMap(stonesOf)
        .flatMap((id) => parseProp(TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.data ?? '')),
    ];
    const helping = ComFunConfig.filtrateProp(
      texts.map((text) => ({ text, type: EquipData.StringParAttributes(text).type })),
      job,
      country,
      sex,
    );
    showAttributes(this.view.getChild('list_text2'), attributeLines(helping.map(({ text }) => text)));
    this.showSuit(0);
  }

  private showSuit(index: number): void {
    const { view } = this;
    const suit = this.suits[index];
    const pieces = Object.entries(suit.equips);
    const stones = stonesOf(suit);
    const worn = view.getChild('list_icon1');
    worn.itemRenderer = (at: number, slot: UiOf<'Common/Com_Slot_Default'>) => {
      const [place, piece] = pieces[at];
      const item = BagData.changeItemData(null, piece);
      const intensify = suit.partInfo[Number(place)] ?? 0;
      ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${item.itemID}:0`)
        .setOnClick(false)
        .setNum(intensify ? `+${intensify}` : '');
      slot.offAll(this);
      slot.onClick(this, () => openPanel(PanelManageIdx.BAG_EQUIP_DETAIL, { ...item, isShare: true, intensify }));
    };
    worn.numItems = pieces.length;
    const gems = view.getChild('list_icon2');
    gems.itemRenderer = (at: number, slot: UiComponent) =>
      void ComSlot.setComSlot(slot, `${ComSlot.ITEM}:${stones[at]}:0`);
    gems.numItems = stones.length;
    this.showBonuses(suit.suitId);
    const { inst } = EquipData;
    const sums = (name: 'list_position' | 'list_relation', found: ReturnType<typeof inst.getIntensifyPropforSuit>) =>
      showAttributes(view.getChild(name), attributeLines(found.map(attributeText)));
    sums('list_position', inst.getIntensifyPropforSuit(suit.suitId, suit));
    sums('list_relation', inst.getResonancePropforSuit(suit.suitId, suit));
    view.getChild('text_title5').text = TemplateReader.getLanguageById2(Text.RESONANCE_LEVEL, suit.resonaceLevel);
    stack(
      this,
      SUIT_TOP,
      worn,
      gems,
      [view.getChild('text_title2'), view.getChild('list_prop')],
      [view.getChild('text_title3'), view.getChild('list_text2')],
      [view.getChild('text_title4'), view.getChild('list_position')],
      [view.getChild('text_title5'), view.getChild('list_relation')],
    );
  }

  private showBonuses(suitId: number): void {
    const lines = bonusesOf(this.suits)
      .filter((bonus) => bonus.suitId === suitId)
      .flatMap(({ set, quality, num: count, counts }) =>
        (EquipData.parseSuitProp(set)[quality]?.[count] ?? []).map((text) => ({
          ...attributeLines([text])[0],
          name: `${TemplateReader.getTemplateById(TemplateReader.EQUIPSUIT, set)?.name ?? ''} ${TemplateReader.getLanguageById(EquipData.inst.txtSuiNum[count])}`,
          color: ComFunConfig.getColorOfQuality(quality),
          counts,
        })),
      );
    const list = this.view.getChild('list_prop');
    list.itemRenderer = (index: number, line: UiOf<'Hero3/com_equip.list_prop_item'>) => {
      const { name, title, value, color, counts } = lines[index];
      line.setPage('c_on', counts ? 0 : 1);
      line.getChild('text_suitname').text = name;
      line.getChild('text_suitname').color = color;
      line.getChild('text_name0').text = title;
      line.getChild('text_prop0').text = value;
    };
    list.numItems = lines.length;
  }
}

export const stonesOf = ({ stoneIds }: Suit): number[] => Object.values(stoneIds).filter(Boolean);
