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
const PLAIN = 0;
const SKILL_LINE = 1;
const BUFF_TIME = 2;
const INFO_BUTTON = 3;
const CHOICE_BOX = '-2';
const BESIDE_OFFSET = 120;
const TICK_MS = 500;

/** A small popup that explains one item, hero, troop type or skill. */
export class ItemViewInfoPopup extends QF_Window<'Common/Com_ItemTips'> {
  private record!: ItemViewInfoPopupData;
  private pageType = 0;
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

  override onDisplay(record: ItemViewInfoPopupData): boolean {
    this.stopTimers();
    this.isBesidePanel = false;
    super.onDisplay(record);
    this.record = record;
    if (!this.fill(record)) return false;
    const arrow = this.view.getChild('btn_tips').getTransition('ani_right');
    if (this.skillPage === INFO_BUTTON) arrow.play(undefined, -1);
    else arrow.stop();
    return true;
  }

  protected override belongingsChanged(): void {
    const [kind, id, count] = this.record.str.split(':');
    if (Number(kind) === ComSlot.ITEM && count !== CHOICE_BOX) this.showOwned(Number(id));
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
    if (this.isBesidePanel) this.view.x += BESIDE_OFFSET;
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

  private fill(record: ItemViewInfoPopupData): boolean {
    const { view } = this;
    const [kindText, idText, count = '', mode = '', skillIndex, hero, centred] = record.str.split(':');
    const icon = view.getChild('com_icon');
    view.getChild('text_time').text = '';
    view.getChild('text_skillopen').text = '';
    icon.setPage('is_show', 0);
    if (count === CHOICE_BOX) {
      this.fillChoiceBox(record);
      return true;
    }
    const kind = Number(kindText);
    const id = Number(idText);
    const table = TemplateReader.getTemplateByRewardType(kind);
    const row = TemplateReader.getTemplateById(table, id);
    if (!row) {
      report(`ItemViewInfoPopup - 物品无法找到  ItemID : ${idText}   data.itemType : ${kindText}`);
      return false;
    }
    this.skillPage = PLAIN;
    let masked = true;
    if (mode !== '') {
      const page = Number(mode);
      if (page !== 2 && page !== 3) {
        masked = false;
        this.skillPage = page;
      }
      this.isBesidePanel = centred === undefined;
      this.resize();
      if (page === 1 && hero !== undefined) {
        view.getChild('text_skillopen').text = this.heroes.getSkillStarTip(
          Number(skillIndex),
          Number(hero),
          kind === ComSlot.SKILL ? 0 : 1,
        );
      }
    }
    this.isShowTouMing(masked);
    ComSlot.setComSlot(icon, `${kindText}:${id}:${count}`, false).setOnClick(false);
    view.getChild('text_name').text = String(row.name ?? '');
    this.fillByKind(kind, id, row);
    this.description = this.describe(kind, id, Number(count), mode !== '', Number(hero ?? 0), row);
    if (!this.startCountdown()) return false;
    if (ManageBasis.SceneManage.CurrSceneID === SceneType.BATTLE && this.skillPage === INFO_BUTTON)
      this.skillPage = SKILL_LINE;
    return true;
  }

  private fillChoiceBox(record: ItemViewInfoPopupData): void {
    const { view } = this;
    this.skillPage = PLAIN;
    view.setPage('c_tc', 0);
    view.getChild('text_hasnum').visible = false;
    const icon = view.getChild('com_icon');
    ComSlot.setComSlot(icon, `${ComSlot.TYPE_ADD}:111:1`, false).setOnClick(false);
    icon.setPage('is_show', 1);
    this.description = TemplateReader.getLanguageById2(110135, record.desc);
    view.getChild('text_name').text = TemplateReader.getLanguageById(Text.CHOICE_BOX);
    this.setGrade(record.quality);
    this.isShowTouMing(true);
  }

  private get heroes() {
    return ManageBasis.classes.HeroData;
  }

  /** Shows the owned amount and the color of the frame, and decides what the info button opens. */
  private fillByKind(kind: number, id: number, row: Record<string, string | number>): void {
    this.view.getChild('text_hasnum').visible = false;
    let grade = 1;
    if (kind === ComSlot.ITEM) {
      this.showOwned(id);
      grade = Number(row.quality);
      const target = {
        [GameDataConfig.ITEM_TYPE_HERO_FRAGMENT]: PAGE_TYPE.Hero_Soul,
        [GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT]: PAGE_TYPE.Army_Soul,
        [GameDataConfig.ITEM_TYPE_MOUNTS_FRAGMENT]: PAGE_TYPE.God_Beast,
      }[Number(row.type)];
      if (target) this.offerInfo(target, row.data);
    } else if (kind === ComSlot.A_SKILLS) {
      grade = id % 100 === 2 && id !== 2 ? 6 : 4;
    } else if (kind === ComSlot.HERO) {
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

  private offerInfo(type: PAGE_TYPE, id: string | number): void {
    this.skillPage = INFO_BUTTON;
    this.pageType = type;
    this.pageID = String(id);
  }

  private describe(
    kind: number,
    id: number,
    level: number,
    inMode: boolean,
    hero: number,
    row: Record<string, string | number>,
  ): string {
    const text = String(row.desc || row.Desc || '');
    if (kind === ComSlot.A_SKILLS) return ManageBasis.classes.CampData.inst.getactParam(id, '', 1);
    if (inMode && kind === ComSlot.SKILL) return this.heroes.getSkillDesc(id, level, hero, '', 1);
    if (inMode && kind === ComSlot.T_SKILLS) return this.heroes.getTempleDesc(id, level, '');
    if (inMode && kind === ComSlot.SKILLS) return this.heroes.getSkillSDesc(id, level, hero, 1);
    if (
      kind === ComSlot.ITEM &&
      Number(row.type) === GameDataConfig.ITEM_TYPE_GEM &&
      !FunctionManage.inst.IsOpen(FunctionManageIdx.GEM)
    ) {
      return TemplateReader.getLanguageById2(4001077, FunctionManage.inst.getOpenLV(FunctionManageIdx.GEM)) + text;
    }
    return text;
  }

  /** Starts the countdown of the entry. Returns false if the countdown is over already. */
  private startCountdown(): boolean {
    const { type } = this.record;
    this.view.setPage('c_tc', type === Countdown.PRODUCT);
    if (type !== Countdown.PRODUCT && type !== Countdown.BUFF) return true;
    if (type === Countdown.BUFF) this.skillPage = BUFF_TIME;
    if (this.remaining <= 0) return false;
    this.tick();
    timer.loop(TICK_MS, this, this.tick);
    return true;
  }

  private get remaining(): number {
    return this.record.showTime - ManageBasis.CharData.time;
  }

  private tick(): void {
    const { remaining, record, view } = this;
    if (remaining <= 0) {
      this.stopTimers();
      this.closeInterface();
    } else if (record.type === Countdown.PRODUCT) {
      view.getChild('text_time').text = TemplateReader.getLanguageById2(501074, TimeUtil.numberToTime(remaining));
    } else {
      view.getChild('text_skillopen').text = TemplateReader.getLanguageById2(
        Text.LEAVES_IN,
        remaining < 3600 ? TimeUtil.numberToTime1(remaining) : TimeUtil.numberToTime(remaining),
      );
    }
  }

  private stopTimers(): void {
    timer.clear(this, this.tick);
  }

  private openInfo(): void {
    const id = Number(this.pageID.split(':')[0]);
    switch (this.pageType) {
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
