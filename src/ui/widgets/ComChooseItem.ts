import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { choicesOf, ownership } from './boxContents';
import { ComSlot } from './ComSlot';

const VIEW_ONLY = 1;
const SECOND_LISTS = 1;
/** With more entries than this, the second list is used, which can scroll. */
const MAX_IN_FIRST_LIST = 3;
const PLACEHOLDER = `${GameDataConfig.COST_TYPE_HERO}:ask:-1`;
const TO_CHOOSE_TEXT = 110162;
const PLACEHOLDER_QUALITY = 6;

/**
 * Notes that a choice can show (pages of its controller "c_state"): none, souls needed to get the hero, souls needed
 * for his next star, highest star reached, owned amount.
 */
const PLAIN = 0;
const NOT_OWNED = 1;
const GROWS = 2;
const HIGHEST = 3;
const COUNTED = 4;

type Cell = UiComponent;

/**
 * The rewards that the player has chosen from the choice boxes of a pack, by the index of the box. `box` is the index
 * of the box whose choices are shown.
 */
export interface BoxChoice {
  box: number;
  rewards: Record<number, string>;
}

export const noChoice = (): BoxChoice => ({ box: 0, rewards: {} });

/**
 * Lets the player choose one reward from each choice box of a pack (rewards that are sold together). Fills a component
 * that the caller passes.
 */
export class ComChooseItem extends UiComponent {
  m_comBase!: UiComponent;
  ItemRewards: string[] = [];
  BoxRewards: string[] = [];
  SelectBoxRewards: Record<number, string> = {};
  SelectBoxIdx = 0;
  SelectedItemIndex = -1;
  m_nShowType: number;
  m_chooseBgIdx = 0;
  m_chooseSelectIdx = 0;
  m_CurrItemList: UiList | null = null;
  m_CurrChooseList: UiList | null = null;
  private choices: string[] = [];
  private choice = noChoice();

  constructor(component: object, state = 0, layout = -1) {
    super();
    this.m_nShowType = layout;
    this.UIInit(component, state);
  }

  UIInit(component: object, state = 0): void {
    this.m_comBase = component as UiComponent;
    if (state > 0) this.m_comBase.setPage('c_state', state);
    for (const [names, render, click] of [
      [['lst_item', 'lst_item1'], this.drawItem, this.ItemClick],
      [['lst_choose', 'lst_choose1'], this.drawChoice, this.ChooseClick],
    ] as const) {
      for (const name of names) {
        const list = this.m_comBase.findChild(name) as UiList | null;
        if (!list) continue;
        list.setRenderer(this, render);
        // List rows are reused: remove the listener of the previous chooser.
        list.offType('clickitem');
        list.on('clickitem', this, click);
      }
    }
  }

  /**
   * Shows a pack that is not bought yet. `text` contains the fixed rewards, "|" and the choice boxes. The caller can
   * keep `choice` and pass it again, so that the player's choices are not lost.
   */
  UpData(text: string, choice = noChoice()): void {
    const [fixed, boxes = ''] = text.split('|');
    this.setBuy(0);
    this.choice = choice;
    this.SelectBoxRewards = choice.rewards;
    this.ItemRewards = splitList(fixed);
    this.BoxRewards = splitList(boxes);
    for (const [box, chosen] of Object.entries(choice.rewards))
      if (!choicesOf(this.BoxRewards[Number(box)] ?? '').includes(chosen)) delete choice.rewards[Number(box)];
    const list = this.fillItems();
    this.openBox(this.BoxRewards[choice.box] ? choice.box : 0);
    if (list) list.selectedIndex = this.SelectBoxIdx;
  }

  /** Shows a bought pack. `text` contains the chosen and the fixed rewards. */
  UpData2(text: string): void {
    this.setBuy(1);
    this.SelectBoxRewards = {};
    this.ItemRewards = splitList(text);
    this.BoxRewards = [];
    this.SelectedItemIndex = -1;
    this.fillItems();
  }

  /** The chosen rewards in the order of the boxes, or null while a choice is missing. */
  getRewardsInfo(): string[] | null {
    const chosen = this.BoxRewards.map((_, i) => this.SelectBoxRewards[i]);
    return chosen.every(Boolean) ? chosen : null;
  }

  /** Redraws the pack after the player's belongings have changed. The choices stay. */
  redraw(): void {
    this.redrawItems();
    if (this.m_CurrChooseList) this.m_CurrChooseList.numItems = this.choices.length;
  }

  setBuy(page: number): void {
    this.m_comBase.setPage('c_buy', page);
  }

  setChooseBgIdx(page: number): void {
    this.m_chooseBgIdx = page;
  }

  setChooseSelect(page: number): void {
    this.m_chooseSelectIdx = page;
  }

  ItemClick(cell: Cell): void {
    const index = this.m_CurrItemList?.itemIndexOf(cell) ?? -1;
    if (index < 0 || index >= this.BoxRewards.length) return;
    this.openBox(index);
    const chosen = this.SelectBoxRewards[index];
    if (!chosen) return;
    const [kind, id, count] = chosen.split(':').map(Number);
    ComSlot.ShowItemInfo(kind, id, count);
  }

  private openBox(index: number): void {
    this.SelectedItemIndex = index;
    this.SelectBoxIdx = index;
    this.choice.box = index;
    if (!this.BoxRewards.length) return;
    this.choices = choicesOf(this.BoxRewards[index]);
    const list = this.selectList('lst_choose', 'lst_choose1', this.choices.length);
    this.m_CurrChooseList = list;
    if (list) {
      list.numItems = this.choices.length;
      list.selectedIndex = this.choices.indexOf(this.SelectBoxRewards[index]);
    }
    this.redrawItems();
  }

  ChooseClick(cell: Cell): void {
    if (this.m_chooseSelectIdx === VIEW_ONLY) return;
    this.SelectBoxRewards[this.SelectBoxIdx] = this.choices[this.m_CurrChooseList?.itemIndexOf(cell) ?? -1];
    this.redrawItems();
  }

  private fillItems(): UiList | null {
    const count = this.BoxRewards.length + this.ItemRewards.length;
    const list = this.selectList('lst_item', 'lst_item1', count);
    this.m_CurrItemList = list;
    if (list) list.numItems = count;
    return list;
  }

  private redrawItems(): void {
    const list = this.m_CurrItemList;
    if (list) list.numItems = this.BoxRewards.length + this.ItemRewards.length;
  }

  /** Selects the list for this number of entries, and empties the other one. */
  private selectList(first: string, second: string, count: number): UiList | null {
    const lists = [this.m_comBase.findChild(first), this.m_comBase.findChild(second)] as (UiList | null)[];
    const used = this.m_nShowType === SECOND_LISTS || count > MAX_IN_FIRST_LIST ? 1 : 0;
    const other = lists[1 - used];
    if (other) {
      other.numItems = 0;
      other.visible = false;
    }
    const list = lists[used];
    if (list) list.visible = true;
    return list;
  }

  private drawItem(index: number, cell: Cell): void {
    cell.setPage('c_choose', index === this.SelectedItemIndex);
    const boxes = this.BoxRewards.length;
    const slot = (cell.findChild('com_slot') as UiComponent | null) ?? cell;
    const entry = index < boxes ? this.SelectBoxRewards[index] : this.ItemRewards[index - boxes];
    for (const one of new Set([cell, slot])) one.setPage('is_show', entry ? 0 : 1);
    // A tap on a choice box must reach the list, which then shows the choices.
    const filled = showEntry(slot, entry ?? PLACEHOLDER).setOnClick(index >= boxes);
    if (!entry) filled.setName(TemplateReader.getLanguageById(TO_CHOOSE_TEXT)).setcolorByQuality(PLACEHOLDER_QUALITY);
  }

  private drawChoice(index: number, cell: Cell): void {
    drawChoice(cell, this.choices[index]);
    cell.setPage('c_bg', this.m_chooseBgIdx);
    cell.setPage('c_choose', this.m_chooseSelectIdx);
  }
}

/** Fills a slot. Slots show the count of heroes and troops as a level, so this count is hidden. */
function showEntry(slot: UiComponent, entry: string): ComSlot {
  const [kind] = entry.split(':').map(Number);
  return ComSlot.setComSlot(slot, entry, kind !== ComSlot.HERO && kind !== ComSlot.ARMY);
}

/** Draws one choice, and how it would help the player. */
export function drawChoice(cell: Cell, entry: string): void {
  const slot = cell.findChild('com_slot') as UiComponent;
  showEntry(slot, entry).setOnClick(false);
  const { state, stone } = ownership(entry);
  const { page, text } = progressOf(entry);
  cell.setPage('c_state', page);
  slot.setPage('c_herostate', state);
  slot.setPage('c_own', stone);
  const title = cell.findChild('title');
  if (title) title.text = text;
}

interface Progress {
  page: number;
  text: string;
}

/** How the choice would help the player: souls still needed for the next star, or the owned amount. */
function progressOf(entry: string): Progress {
  const nothing: Progress = { page: PLAIN, text: '' };
  const [kind, id] = entry.split(':').map(Number);
  const row = kind === ComSlot.ITEM ? TemplateReader.getTemplateById(TemplateReader.ITEM, id) : undefined;
  if (!row) return nothing;
  const ownedCount = ManageBasis.classes.BagData.inst.getItemNum(id);
  const [subject] = (row.data ?? '').split(':').map(Number);
  const { HeroData, CampData } = ManageBasis.classes;
  switch (row.type) {
    case GameDataConfig.ITEM_TYPE_HERO_FRAGMENT: {
      const hero = HeroData.inst.getHeroById(subject);
      const heroRow = TemplateReader.getTemplateById(TemplateReader.HERO, subject);
      const cost = (of: object, star: number, step: number) =>
        HeroData.getHeroSoulNum(of, TemplateReader.getHeroStarById(star), step);
      if (!hero) return unlockProgress(id, heroRow ? cost(heroRow, heroRow.star, 1) : 0);
      return nextStarProgress(id, hero.star, ownedCount, () => cost(hero, hero.star + 1, 0));
    }
    case GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT: {
      const troop = CampData.inst.getCamp(subject);
      if (row.funid !== 1 || !troop) return nothing;
      const troopRow = TemplateReader.getTemplateById(TemplateReader.ARMY, subject);
      const cost = (of: object, star: number, step: number) =>
        CampData.inst.getArmySoulNum(of, TemplateReader.getTemplateById(TemplateReader.ARMYSTAR, star), step);
      if (troop.uid < 1) return unlockProgress(id, troopRow ? cost(troopRow, troopRow.initStar, 1) : 0);
      return nextStarProgress(id, troop.star, ownedCount, () => cost(troop, troop.star + 1, 0));
    }
    case GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL:
    case GameDataConfig.HERO_TALENT_STO:
      return { page: COUNTED, text: TemplateReader.getLanguageById(204031, [ownedCount]) };
    default:
      return nothing;
  }
}

function unlockProgress(fragment: number, cost: number): Progress {
  return {
    page: NOT_OWNED,
    text: TemplateReader.getLanguageById(204028) + ComFunConfig.frameColorCurrItem(fragment, cost),
  };
}

function nextStarProgress(fragment: number, star: number, ownedCount: number, cost: () => number): Progress {
  if (star >= GameDataConfig.HERO_STAR) return { page: HIGHEST, text: TemplateReader.getLanguageById(204030) };
  if (star >= GameDataConfig.HERO_WITHOUT_UPSKILL)
    return { page: COUNTED, text: TemplateReader.getLanguageById(Text.TIMES, [ownedCount]) };
  return {
    page: GROWS,
    text: TemplateReader.getLanguageById(204029) + ComFunConfig.frameColorCurrItem(fragment, cost()),
  };
}
