import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../framework/QF_Window';
import { ComSlot } from './ComSlot';
import { isOverRow } from './isOverRow';
import type { ObtainItemSwapData2 } from './ObtainItemSwapData2';

type Row = UiOf<'Common/ObtainItem_swap.List_item'>;

const ROW_INTERVAL_MS = 400;
const PASSES_PER_SWEEP = 10;
const TRAIN_HERO = 1;
const CONTINUE_SWEEP = 2;
const RESULT_TEXT: Record<number, TextId> = { 1: 501037, 2: 503007 };

/**
 * Shows the rewards of a sweep pass by pass, then offers the next step. A sweep wins a beaten stage again without a
 * battle, once in each pass.
 */
export class ObtainItem_Swap extends QF_Window<'Common/ObtainItem_swap'> {
  static readonly DEFAULT_DISPLAY_TEXTID = 106034;
  private record: ObtainItemSwapData2 | null = null;
  private shownRows = 0;
  private textID: TextId = 0;

  constructor() {
    super('Common/ObtainItem_swap', { mode: 'full' });
    const { view } = this;
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    list.on('down', this, this.onListPress);
    view.getChild('btn_back').onClick(this, () => super.closeInterface());
    view.getChild('btn_train').onClick(this, this.onTrain);
    view.getChild('com_money_value').onClick(this, () => ManageBasis.classes.HeroData.getMoneyFrom(this.silver));
  }

  override onDisplay(record: ObtainItemSwapData2): boolean {
    super.onDisplay(record);
    const { view } = this;
    this.record = record;
    view.getChild('List').touchable = true;
    this.textID = record.textID || ObtainItem_Swap.DEFAULT_DISPLAY_TEXTID;
    view.setPage('c_button', 0);
    const title = view.getChild('img_title');
    title.visible = false;
    timer.frameOnce(1, this, () => (title.visible = true));
    this.playTitle();
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.playTitle);
    return true;
  }

  protected override belongingsChanged(): void {
    this.showMoney();
  }

  override onHide(): void {
    super.onHide();
    const { view } = this;
    view.getChild('List').numItems = 0;
    this.record = null;
    this.shownRows = 0;
    const movie = view.getChild('ani_title');
    movie.visible = false;
    movie.playing = false;
    if (view.getController('c_button').selectedIndex === 0) this.hideDropPanel();
  }

  private get silver(): number {
    return this.record?.lackStr ?? 0;
  }

  /**
   * What the button offers next: `TRAIN_HERO`, `CONTINUE_SWEEP` or 0 for nothing. Training is possible only if the
   * record names a hero.
   */
  private get nextStep(): number {
    const { type2 = 0, heroUid } = this.record ?? {};
    return type2 === CONTINUE_SWEEP || (type2 === TRAIN_HERO && heroUid) ? type2 : 0;
  }

  /** The first call shows all remaining rows, the second one closes the window. */
  override closeInterface(): void {
    const rows = this.record?.data.length ?? 0;
    if (!rows || this.shownRows > rows) {
      super.closeInterface();
      this.hideDropPanel();
      return;
    }
    const list = this.view.getChild('List');
    timer.clear(this, this.revealNext);
    this.view.getChild('ani_title').visible = false;
    this.view.getChild('ani_title').playing = false;
    this.shownRows = rows + 1;
    list.scrollPane?.cancelDragging();
    list.touchable = false;
    list.numItems = this.shownRows;
    list.scrollToView(rows, true);
  }

  private playTitle(): void {
    timer.clear(this, this.revealNext);
    const movie = this.view.getChild('ani_title');
    movie.visible = true;
    movie.setPlaySettings(
      0,
      -1,
      1,
      -1,
      Callback.of(this, () => {
        movie.visible = false;
        timer.loop(ROW_INTERVAL_MS, this, this.revealNext);
        this.revealNext();
      }),
    );
  }

  private revealNext(): void {
    const rows = this.record?.data.length ?? 0;
    if (!rows) {
      timer.clear(this, this.revealNext);
      super.closeInterface();
      return;
    }
    if (this.shownRows > rows) {
      timer.clear(this, this.revealNext);
      GameEventManager.event(GameEventType.OBTAINITEMSWAP_COMPELETED);
      return;
    }
    this.shownRows++;
    const list = this.view.getChild('List');
    list.numItems = this.shownRows;
    if (this.shownRows >= 3) list.scrollToView(this.shownRows - 1, true);
  }

  private drawRow(index: number, row: Row): void {
    const { data } = this.record!;
    if (index >= data.length) {
      this.drawSummary(row);
      return;
    }
    const pass = data[index];
    const note = typeof pass === 'string' ? '' : pass.topRightPrompt;
    row.setPage('ShowEnd', 0);
    row.setPage('c_baoji', note ? (note.includes('\n') ? 2 : 1) : 0);
    row.getChild('text_baoji').text = note;
    const heading = typeof pass === 'string' ? '' : pass.tisp;
    row.getChild('num').text =
      heading || TemplateReader.getLanguageById(this.textID, [(typeof pass === 'string' ? index : pass.idx) + 1]);
    const rewards = splitList(typeof pass === 'string' ? pass : pass.rewardStr);
    const list = row.getChild('list_rewards');
    list.itemRenderer = (i, cell) => {
      const [, id, count] = rewards[i].split(':').map(Number);
      const slot = ComSlot.setComSlot(cell, rewards[i]);
      if (id === GameDataConfig.RESOURCE_ID_EXP) slot.showAddExp(true, count);
    };
    list.numItems = rewards.length;
  }

  private drawSummary(row: Row): void {
    const { nextStep: next } = this;
    const { type } = this.record!;
    row.setPage('ShowEnd', type);
    row.setPage('c_baoji', 0);
    this.view.getChild('List').touchable = true;
    const text = RESULT_TEXT[type];
    row.getChild('txt_Satisfy').text = text ? TemplateReader.getLanguageById(text) : '';
    const button = this.view.getChild('btn_train');
    if (next === TRAIN_HERO) {
      button.title = TemplateReader.getLanguageById(Text.TRAIN);
      this.showMoney();
    } else if (next === CONTINUE_SWEEP) {
      button.title = TemplateReader.getLanguageById(Text.SWEEP);
    }
    this.view.setPage('c_button', next);
  }

  private showMoney(): void {
    const money = this.view.getChild('com_money_value');
    money.getChild('icon').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    money.getChild('title').text = ComFunConfig.frameColorCurrSilver(this.silver);
  }

  private onListPress(info: PointerInfo): void {
    if (!isOverRow(this.view.getChild('List'), info)) this.closeInterface();
  }

  private onTrain(): void {
    const { nextStep: next, silver } = this;
    if (next === TRAIN_HERO && ManageBasis.CharData.silver < silver) {
      ManageBasis.classes.HeroData.getMoneyFrom(silver);
      return;
    }
    const { fbid, neddItemID, neddItemNum, heroUid, heroTrainIdx, lackStr } = this.record!;
    const { PanelManage } = ManageBasis;
    super.closeInterface();
    if (next === TRAIN_HERO) {
      PanelManage.hidePanel(PanelManageIdx.MAP_HEROFIGHTING);
      this.hideDropPanel();
      // Do only this training of the hero: the player has seen only its price, and other trainings may need the same
      // item.
      ManageBasis.classes.HeroLogic.sendHeroTrain(heroUid, heroTrainIdx);
      return;
    }
    openPanel(
      PanelManageIdx.MAP_CITYSWEEPING,
      { fbid, neddItemID, neddItemNum, training: { heroUid, heroTrainIdx, lackStr } },
      Callback.of(this, (_panel: unknown, isShown: boolean) => {
        const sweeping = isShown && PanelManage.getPanelById(PanelManageIdx.MAP_CITYSWEEPING, false);
        if (!sweeping) return;
        sweeping.visible = false;
        sweeping.CitySweeping(PASSES_PER_SWEEP);
      }),
    );
  }

  private hideDropPanel(): void {
    const { PanelManage } = ManageBasis;
    if (PanelManage.IsPanelShow(PanelManageIdx.HERO_DROP_ITEM)) PanelManage.hidePanel(PanelManageIdx.HERO_DROP_ITEM);
  }
}
