import { ComFunConfig } from '../../core/ComFunConfig';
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

/** Pages of the controller "c_skill": no additional line, a line about a skill, or the remaining time of a buff. */
const NO_LINE = 0;
const SKILL_LINE = 1;
const BUFF_TIME_LINE = 2;
const INFO_BUTTON = 3;
/** The count in the entry text of a choice box. */
const CHOICE_BOX_COUNT = '-2';
/**
 * Values of `mode` in the entry text with which the mask (the dark layer behind the popup) stays. Other modes leave the
 * panel below usable, and are the page of "c_skill" to show.
 */
const MODES_WITH_MASK = [2, 3];
/** Values of `kind` for `getSkillStarTip`. */
enum SkillKind {
  BATTLE,
  STATIONED,
}
enum SkillGrade {
  USUAL = 4,
  AWAKENED = 6,
}
/** The id of an awakened troop skill ends in 02. */
const AWAKENED_ENDING = 2;
/** This skill's id also ends in 02, but the skill is not awakened. */
const FIRST_SKILLS_ID = 2;
const GEMS_OPEN_AT_TEXT = 4001077;
const ENDS_IN_TEXT = 501074;
const CHOICES_TEXT = 110135;
const SECONDS_PER_HOUR = 3600;
/** Id of an entry `TYPE_ADD` for a slot without a picture. */
const NO_PICTURE = 111;
const BESIDE_PANEL_OFFSET = 120;
/** `flag` of descriptions: leaves out values that are 0. */
const WITHOUT_ZEROS = 1;
const TICK_MS = 500;

/** Row of an item, hero, troop type or skill in its table. */
type EntryRow = Record<string, string | number>;

/** A small popup that explains one item, hero, troop type or skill. */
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
    if (!this.fill(record)) return false;
    const arrow = this.view.getChild('btn_tips').getTransition('ani_right');
    const endlessly = -1;
    if (this.skillPage === INFO_BUTTON) arrow.play(undefined, endlessly);
    else arrow.stop();
    return true;
  }

  protected override belongingsChanged(): void {
    const [kind, id, count] = this.shownRecord.str.split(':');
    if (Number(kind) === ComSlot.ITEM && count !== CHOICE_BOX_COUNT) this.showOwned(Number(id));
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (this.m_MaskCom) closeWithOpener(this);
    else closeOnTapBeside(this);
  }

  override onHide(): void {
    super.onHide();
    this.stopTimers();
    if (this.skillPage === INFO_BUTTON) this.view.getChild('btn_tips').getTransition('ani_right').stop();
  }

  override resize(): void {
    super.resize();
    if (this.isBesidePanel) this.view.x += BESIDE_PANEL_OFFSET;
  }

  private get skillPage(): number {
    return this.view.getController('c_skill').selectedIndex;
  }

  private set skillPage(page: number) {
    this.view.setPage('c_skill', page);
  }

  private set description(text: string) {
    const notes = this.view.getChild('text_notes');
    notes.getChild('title').text = text;
    notes.scrollPane?.scrollTop();
  }

  /** Returns false if the entry is unknown, or its countdown is over. */
  private fill(record: ItemViewInfoPopupData): boolean {
    const { view } = this;
    const [kind, id, count] = record.str.split(':');
    view.getChild('text_time').text = '';
    view.getChild('text_skillopen').text = '';
    view.getChild('com_icon').setPage('is_show', false);
    if (count === CHOICE_BOX_COUNT) {
      this.fillChoiceBox(record);
      return true;
    }
    const table = TemplateReader.getTemplateByRewardType(Number(kind));
    const row = TemplateReader.getTemplateById(table, Number(id));
    if (!row) {
      report(`ItemViewInfoPopup - 物品无法找到  ItemID : ${id}   data.itemType : ${kind}`);
      return false;
    }
    // `fillEntry` and `startCountdown` choose another page for entries with an additional line or the info button.
    this.skillPage = NO_LINE;
    this.fillEntry(record, row);
    if (!this.startCountdown()) return false;
    // The info button would open a panel over the battle.
    const isBattle = ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE;
    if (isBattle && this.skillPage === INFO_BUTTON) this.skillPage = SKILL_LINE;
    return true;
  }

  /**
   * Shows the picture, name and description. The entry text is "kind:id:count:mode:skillIndex:hero:centred". Most entries
   * end after the count. A `mode` places the popup beside the open panel, see `applyMode`.
   */
  private fillEntry(record: ItemViewInfoPopupData, row: EntryRow): void {
    const [kindText, idText, count = '', mode = '', , hero] = record.str.split(':');
    const kind = Number(kindText);
    const id = Number(idText);
    const hasMode = mode !== '';
    if (hasMode) this.applyMode(record);
    this.isShowTouMing(!hasMode || MODES_WITH_MASK.includes(Number(mode)));
    ComSlot.setComSlot(this.view.getChild('com_icon'), `${kindText}:${id}:${count}`, false).setOnClick(false);
    this.view.getChild('text_name').text = String(row.name ?? '');
    this.fillByKind(kind, id, row);
    // Only entries with a mode name the level of a skill, in place of a count.
    this.description = hasMode
      ? this.describeWithLevel(kind, id, Number(count), Number(hero ?? 0), row)
      : this.describe(kind, id, row);
  }

  /** Moves the popup beside the open panel, and shows when a hero's locked skill opens. */
  private applyMode({ str: entry }: ItemViewInfoPopupData): void {
    const [kind, , , modeText, skillIndex, hero, centred] = entry.split(':');
    const mode = Number(modeText);
    // All other modes are the number of the page to show.
    if (!MODES_WITH_MASK.includes(mode)) this.skillPage = mode;
    // A seventh field, whatever it contains, keeps the popup in the middle.
    this.isBesidePanel = centred === undefined;
    this.resize();
    if (mode !== SKILL_LINE || hero === undefined) return;
    const skillKind = Number(kind) === ComSlot.SKILL ? SkillKind.BATTLE : SkillKind.STATIONED;
    const opensAt = this.heroes.getSkillStarTip(Number(skillIndex), Number(hero), skillKind);
    this.view.getChild('text_skillopen').text = opensAt;
  }

  /** Explains a box from which the player chooses one reward: lists the choices. */
  private fillChoiceBox(record: ItemViewInfoPopupData): void {
    const { view } = this;
    this.skillPage = NO_LINE;
    view.setPage('c_tc', false);
    view.getChild('text_hasnum').visible = false;
    const icon = view.getChild('com_icon');
    ComSlot.setComSlot(icon, `${ComSlot.TYPE_ADD}:${NO_PICTURE}:1`, false).setOnClick(false);
    // A question mark.
    icon.setPage('is_show', true);
    this.description = TemplateReader.getLanguageById2(CHOICES_TEXT, record.desc);
    view.getChild('text_name').text = TemplateReader.getLanguageById(Text.CHOICE_BOX);
    this.setGrade(record.quality);
    this.isShowTouMing(true);
  }

  private get heroes() {
    return ManageBasis.classes.HeroData;
  }

  /** Shows the owned amount and the color of the frame, and decides what the info button opens. */
  private fillByKind(kind: number, id: number, row: EntryRow): void {
    this.view.getChild('text_hasnum').visible = false;
    let grade = 1;
    if (kind === ComSlot.ITEM) {
      this.showOwned(id);
      grade = Number(row.quality);
      // Fragments lead to what they are collected for; `data` begins with its id.
      const target = {
        [GameDataConfig.ITEM_TYPE_HERO_FRAGMENT]: PAGE_TYPE.Hero_Soul,
        [GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT]: PAGE_TYPE.Army_Soul,
        [GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT]: PAGE_TYPE.God_Beast,
      }[Number(row.type)];
      if (target) this.offerInfo(target, row.data);
    } else if (kind === ComSlot.A_SKILLS) {
      const isAwakened = id % 100 === AWAKENED_ENDING && id !== FIRST_SKILLS_ID;
      grade = isAwakened ? SkillGrade.AWAKENED : SkillGrade.USUAL;
    } else if (kind === ComSlot.HERO) {
      // The qualities of heroes and troop types begin one lower than those of items.
      grade = Number(row.potential) + 1;
      this.offerInfo(PAGE_TYPE.Hero, id);
    } else if (kind === ComSlot.ARMY) {
      grade = Number(row.quality) + 1;
      this.offerInfo(PAGE_TYPE.Army, id);
    }
    this.setGrade(grade);
  }

  private showOwned(id: number): void {
    const count = ManageBasis.classes.BagData.inst.getItemNum(id);
    const owned = this.view.getChild('text_hasnum');
    owned.text = TemplateReader.getLanguageById(Text.YOU_OWN) + ComFunConfig.frameValue(count);
    owned.visible = count > 0;
  }

  /** Shows the info button, which opens the page of a hero, troop type or beast. */
  private offerInfo(target: PAGE_TYPE, id: string | number): void {
    this.skillPage = INFO_BUTTON;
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

  /** Starts the countdown of the entry. Returns false if the countdown is over already. */
  private startCountdown(): boolean {
    const { type } = this.shownRecord;
    this.view.setPage('c_tc', type === Countdown.PRODUCT);
    if (type !== Countdown.PRODUCT && type !== Countdown.BUFF) return true;
    if (type === Countdown.BUFF) this.skillPage = BUFF_TIME_LINE;
    if (this.secondsLeft <= 0) return false;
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
      const hasHours = secondsLeft >= SECONDS_PER_HOUR;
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
        openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });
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
