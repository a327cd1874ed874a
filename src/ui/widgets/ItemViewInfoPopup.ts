import { ComFunConfig } from '../../core/ComFunConfig';
import { HOUR } from '../../core/day';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import { QF_Window } from '../framework/QF_Window';
import { closeOnTapBeside, closeWithOpener } from './bubble';
import { ComSlot } from './ComSlot';
import { Countdown, type ItemViewInfoPopupData } from './ItemViewInfoPopupData';

/** The page to which the info button leads. */
export enum PAGE_TYPE {
  Hero_Soul = 1,
  Army_Soul,
  God_Beast,
  Hero,
  Army,
}

/** What the popup shows in addition to the description: pages of the controller "c_skill". */
enum Addition {
  NONE,
  /** When a locked skill opens. */
  SKILL_LINE,
  /** The remaining time of a buff. */
  BUFF_TIME,
  INFO_BUTTON,
}
/** Replaces the count in the entry text of a choice box. */
const CHOICE_BOX_MARK = '-2';
/**
 * Values of `mode` in the entry text with which the mask (the dark layer behind the popup) stays. Other modes leave the
 * panel below usable, and are the `Addition` to show.
 */
const MODES_WITH_MASK = [2, 3];
/** Pages of "is_show" of the slot with the picture. */
enum IconPage {
  PICTURE,
  QUESTION_MARK,
}
/** Values of `kind` for `getSkillStarTip`. */
enum SkillKind {
  BATTLE,
  STATIONED,
}
enum SkillGrade {
  USUAL = 4,
  AWAKENED = 6,
}
const GEMS_OPEN_AT_TEXT = 4001077;
const ENDS_IN_TEXT = 501074;
const CHOICES_TEXT = 110135;
/** Id of an entry `TYPE_ADD` for a slot without a picture. */
const NO_PICTURE = 111;
const BESIDE_PANEL_OFFSET = 120;
/** `flag` of descriptions: leaves out values that are 0. */
const WITHOUT_ZEROS = 1;
const TICK_MS = 500;

/** Row of an item, hero, troop type or skill in its table. */
type EntryRow = Record<string, string | number>;

/** What the popup explains. Most entries have no `mode`; only skills have the fields after it. */
interface Entry {
  kind: number;
  id: number;
  /** The level of a skill that has a mode. */
  count: string;
  /** Places the popup beside the open panel. See `MODES_WITH_MASK`. */
  mode: number | null;
  skillIndex: number;
  hero: number | null;
  /** Whether the popup stays in the middle in spite of its mode. */
  isCentred: boolean;
}

/** Reads "kind:id:count:mode:skillIndex:hero:centred". Any text in the last field centres the popup. */
function readEntry(text: string): Entry {
  const [kind, id, count = '', mode = '', skillIndex, hero, centred] = text.split(':');
  return {
    kind: Number(kind),
    id: Number(id),
    count,
    mode: mode === '' ? null : Number(mode),
    skillIndex: Number(skillIndex),
    hero: hero === undefined ? null : Number(hero),
    isCentred: centred !== undefined,
  };
}

/** Whether a troop's skill is awakened. The ids of awakened skills end in 02, but 2 itself is an ordinary skill. */
const isAwakenedSkill = (id: number) => id % 100 === 2 && id !== 2;

/** The quality whose color the popup's frame has. */
function frameGrade(kind: number, id: number, row: EntryRow): number {
  switch (kind) {
    case ComSlot.ITEM:
      return Number(row.quality);
    // The qualities of heroes and troop types begin one lower than those of items.
    case ComSlot.HERO:
      return Number(row.potential) + 1;
    case ComSlot.ARMY:
      return Number(row.quality) + 1;
    case ComSlot.A_SKILLS:
      return isAwakenedSkill(id) ? SkillGrade.AWAKENED : SkillGrade.USUAL;
    default:
      return 1;
  }
}

/** The pages to which the info button of a fragment leads, by the type of the item. */
const FRAGMENT_PAGES: Record<number, PAGE_TYPE | undefined> = {
  [GameDataConfig.ITEM_TYPE_HERO_FRAGMENT]: PAGE_TYPE.Hero_Soul,
  [GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT]: PAGE_TYPE.Army_Soul,
  [GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT]: PAGE_TYPE.God_Beast,
};

/**
 * A small popup that explains one item, hero, troop type or skill. The record names it in a text that `readEntry`
 * reads. A choice box (a box from which the player chooses one reward) has a layout of its own.
 */
export class ItemViewInfoPopup extends QF_Window<'Common/Com_ItemTips'> {
  private shownRecord!: ItemViewInfoPopupData;
  private infoTarget = 0;
  /** Id of the hero, troop type or beast that the info button shows. A hero's soul has "hero:number of souls". */
  private pageID = '';
  private isBesidePanel = false;

  constructor() {
    super('Common/Com_ItemTips');
    this.view.getChild('btn_tips').onClick(this, this.openInfo);
  }

  /** Shows or removes the mask, the dark layer behind the window. Without it, the player can use the panel below. */
  isShowTouMing(masked = true): void {
    if (masked) this.AddMask();
    else this.currRemoveMask();
  }

  /** Explains an entry. The popup does not open if the entry is unknown or its countdown is over. */
  override onDisplay(record: ItemViewInfoPopupData): boolean {
    this.stopTimers();
    this.isBesidePanel = false;
    super.onDisplay(record);
    this.shownRecord = record;

    const { view } = this;
    // Only some entries show these.
    view.getChild('text_time').text = '';
    view.getChild('text_skillopen').text = '';
    view.getChild('com_icon').setPage('is_show', IconPage.PICTURE);
    const entry = readEntry(record.str);
    const isChoiceBox = entry.count === CHOICE_BOX_MARK;
    if (isChoiceBox) this.fillChoiceBox(record);
    else if (!this.fillEntry(entry) || !this.startCountdown()) return false;

    // In a battle, the info button would open a panel over the battle.
    const isBattle = ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE;
    if (isBattle && this.addition === Addition.INFO_BUTTON) this.addition = Addition.SKILL_LINE;
    const arrow = view.getChild('btn_tips').getTransition('ani_right');
    if (this.addition === Addition.INFO_BUTTON) arrow.repeat();
    else arrow.stop();
    return true;
  }

  protected override belongingsChanged(): void {
    const { kind, id, count } = readEntry(this.shownRecord.str);
    const isChoiceBox = count === CHOICE_BOX_MARK;
    if (kind === ComSlot.ITEM && !isChoiceBox) this.showOwned(id);
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (this.m_MaskCom) closeWithOpener(this);
    else closeOnTapBeside(this);
  }

  override onHide(): void {
    super.onHide();
    this.stopTimers();
    if (this.addition === Addition.INFO_BUTTON) this.view.getChild('btn_tips').getTransition('ani_right').stop();
  }

  override resize(): void {
    super.resize();
    if (this.isBesidePanel) this.view.x += BESIDE_PANEL_OFFSET;
  }

  private get addition(): Addition {
    return this.view.getController('c_skill').selectedIndex;
  }

  private set addition(page: Addition) {
    this.view.setPage('c_skill', page);
  }

  private set description(text: string) {
    const notes = this.view.getChild('text_notes');
    notes.getChild('title').text = text;
    notes.scrollPane?.scrollTop();
  }

  /** Shows picture, name and description of an item, hero, troop type or skill. Returns false if it is unknown. */
  private fillEntry(entry: Entry): boolean {
    const { kind, id, count: countOrLevel, mode, hero } = entry;
    const row = TemplateReader.getTemplateById(TemplateReader.getTemplateByRewardType(kind), id);
    if (!row) {
      report(`ItemViewInfoPopup - 物品无法找到  ItemID : ${id}   data.itemType : ${kind}`);
      return false;
    }
    // `placePopup`, `offerInfo` and `startCountdown` change this.
    this.addition = Addition.NONE;
    this.placePopup(entry);
    ComSlot.setComSlot(this.view.getChild('com_icon'), `${kind}:${id}:${countOrLevel}`, false).setOnClick(false);
    this.view.getChild('text_name').text = String(row.name ?? '');

    this.view.getChild('text_hasnum').visible = false;
    if (kind === ComSlot.ITEM) {
      this.showOwned(id);
      // Fragments are collected for a hero, a troop type or a beast. The data of a fragment begin with its id.
      const pageOfFragment = FRAGMENT_PAGES[Number(row.type)];
      if (pageOfFragment) this.offerInfo(pageOfFragment, row.data);
    } else if (kind === ComSlot.HERO) this.offerInfo(PAGE_TYPE.Hero, id);
    else if (kind === ComSlot.ARMY) this.offerInfo(PAGE_TYPE.Army, id);
    this.setGrade(frameGrade(kind, id, row));

    const isSkillWithLevel = mode !== null;
    this.description = isSkillWithLevel
      ? this.describeWithLevel(kind, id, Number(countOrLevel), Number(hero ?? 0), row)
      : this.describe(kind, id, row);
    return true;
  }

  /** Skills in a panel are explained beside it, and most of them leave it usable. All other entries cover it. */
  private placePopup({ kind, mode, skillIndex, hero, isCentred }: Entry): void {
    // Only the entries of such skills have a mode.
    const isSkillInPanel = mode !== null;
    const coversPanel = !isSkillInPanel || MODES_WITH_MASK.includes(mode);
    if (isSkillInPanel) {
      // Modes without a mask are the number of the `Addition` to show.
      if (!coversPanel) this.addition = mode;
      this.isBesidePanel = !isCentred;
      this.resize();
    }
    // The line below says which star of the hero unlocks the skill.
    if (mode === Addition.SKILL_LINE && hero !== null) {
      const skillKind = kind === ComSlot.SKILL ? SkillKind.BATTLE : SkillKind.STATIONED;
      this.view.getChild('text_skillopen').text = this.heroes.getSkillStarTip(skillIndex, hero, skillKind);
    }
    // Adds or removes the dark layer that covers the panel.
    this.isShowTouMing(coversPanel);
  }

  /** Explains a box from which the player chooses one reward. The record lists the names of the choices. */
  private fillChoiceBox({ desc: choices, quality }: ItemViewInfoPopupData): void {
    const { view } = this;
    this.addition = Addition.NONE;
    const hasCountdown = false;
    view.setPage('c_tc', hasCountdown);
    view.getChild('text_hasnum').visible = false;
    const icon = view.getChild('com_icon');
    ComSlot.setComSlot(icon, `${ComSlot.TYPE_ADD}:${NO_PICTURE}:1`, false).setOnClick(false);
    icon.setPage('is_show', IconPage.QUESTION_MARK);
    this.description = TemplateReader.getLanguageById2(CHOICES_TEXT, choices);
    view.getChild('text_name').text = TemplateReader.getLanguageById(Text.CHOICE_BOX);
    this.setGrade(quality);
    const hasMask = true;
    this.isShowTouMing(hasMask);
  }

  private get heroes() {
    return ManageBasis.classes.HeroData;
  }

  private showOwned(id: number): void {
    const count = ManageBasis.classes.BagData.inst.getItemNum(id);
    const owned = this.view.getChild('text_hasnum');
    owned.text = TemplateReader.getLanguageById(Text.YOU_OWN) + ComFunConfig.frameValue(count);
    owned.visible = count > 0;
  }

  /** Shows the info button, which opens the page of a hero, troop type or beast. */
  private offerInfo(target: PAGE_TYPE, id: string | number): void {
    this.addition = Addition.INFO_BUTTON;
    this.infoTarget = target;
    this.pageID = String(id);
  }

  /** Description of a skill with the effect that it has at this level for this hero. */
  private describeWithLevel(kind: number, id: number, level: number, hero: number, row: EntryRow): string {
    switch (kind) {
      case ComSlot.SKILL:
        return this.heroes.getSkillDesc(id, level, hero, '', WITHOUT_ZEROS);
      case ComSlot.T_SKILLS:
        return this.heroes.getTempleDesc(id, level, '');
      case ComSlot.SKILLS:
        return this.heroes.getSkillSDesc(id, level, hero, WITHOUT_ZEROS);
      default:
        return this.describe(kind, id, row);
    }
  }

  private describe(kind: number, id: number, row: EntryRow): string {
    const text = String(row.desc || row.Desc || '');
    if (kind === ComSlot.A_SKILLS) return ManageBasis.classes.CampData.inst.getactParam(id, '', 1);
    const isGem = kind === ComSlot.ITEM && Number(row.type) === GameDataConfig.ITEM_TYPE_GEM;
    if (!isGem || FunctionManage.inst.IsOpen(FunctionManageIdx.GEM)) return text;
    const levelForGems = FunctionManage.inst.getOpenLV(FunctionManageIdx.GEM);
    return TemplateReader.getLanguageById2(GEMS_OPEN_AT_TEXT, levelForGems) + text;
  }

  /**
   * Shows how long a city's product or a buff remains; other entries have no countdown. Returns false if the time is
   * over already, so that the popup does not open.
   */
  private startCountdown(): boolean {
    const { type } = this.shownRecord;
    const isProduct = type === Countdown.PRODUCT;
    const isBuff = type === Countdown.BUFF;
    // Shows the text field for the remaining time. Products and buffs have different ones.
    this.view.setPage('c_tc', isProduct);
    if (isBuff) this.addition = Addition.BUFF_TIME;
    const hasCountdown = isProduct || isBuff;
    if (!hasCountdown) return true;
    const isOver = this.secondsLeft <= 0;
    if (isOver) return false;
    this.tick();
    timer.loop(TICK_MS, this, this.tick);
    return true;
  }

  /** Seconds until the countdown ends. */
  private get secondsLeft(): number {
    return this.shownRecord.showTime - ManageBasis.CharData.time;
  }

  /** Shows the remaining time twice a second, and closes the popup when it has passed. */
  private tick(): void {
    const { secondsLeft, shownRecord: record, view } = this;
    if (secondsLeft <= 0) {
      this.stopTimers();
      this.closeInterface();
    } else if (record.type === Countdown.PRODUCT) {
      view.getChild('text_time').text = TemplateReader.getLanguageById2(
        ENDS_IN_TEXT,
        TimeUtil.numberToTime(secondsLeft),
      );
    } else {
      const hasHours = secondsLeft >= HOUR;
      const time = hasHours ? TimeUtil.numberToTime(secondsLeft) : TimeUtil.numberToTime1(secondsLeft);
      view.getChild('text_skillopen').text = TemplateReader.getLanguageById2(Text.LEAVES_IN, time);
    }
  }

  private stopTimers(): void {
    timer.clear(this, this.tick);
  }

  /** Opens the page of the hero, troop type or beast to which the explained entry belongs. */
  private openInfo(): void {
    // A hero's soul names the hero and the number of souls: "1001:40".
    const id = Number(this.pageID.split(':')[0]);
    switch (this.infoTarget) {
      case PAGE_TYPE.Hero:
      case PAGE_TYPE.Hero_Soul:
        openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });
        break;
      case PAGE_TYPE.Army:
      case PAGE_TYPE.Army_Soul:
        openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
        break;
      case PAGE_TYPE.God_Beast:
        openPanel(PanelManageIdx.TEMPLE_GODBEASTLLLUSTRATION, { tab: id });
        break;
    }
  }
}
