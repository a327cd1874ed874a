import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { clamp } from '../../engine/clamp';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { repeatWhile } from '../repeatWhile';
import { PAGE, pagesOf, BOX } from './endlessRules';
import { InstanceWJSLLogic, type EndlessStage } from './InstanceWJSLLogic';

/** Display states (controller pages) of a stage. */
enum StageState {
  PASSED,
  CURRENT,
  AHEAD,
  /** The player's level is too low for his current stage. */
  CURRENT_LOCKED,
  AHEAD_LOCKED,
}

enum BoxState {
  CLOSED,
  CLAIMABLE,
  OPENED,
}

/** The stages (battles and chests) of the endless trial, ten on a page, with arrows that turn the pages. */
export class EndlessPage {
  private readonly stages = TemplateReader.getTemplateArray(TemplateReader.FB_SHILIAN);
  /** Index of the first stage on the page, and the index after the last stage to which the player can turn. */
  private m_nListStarValue = 0;
  private m_nListMaxValue = 0;
  /** Index of the first stage on the page that `showReached` has opened; -1 for none. */
  private currentPage = -1;

  constructor(private readonly view: UiOf<'FuBen/ChapterWJSL'>) {
    view.getChild('lst_content').setRenderer(this, this.drawStage);
    view.getChild('btn_left').onClick(this, this.turnPage, [-PAGE]);
    view.getChild('btn_right').onClick(this, this.turnPage, [PAGE]);
  }

  private get progress() {
    return InstanceWJSLLogic.m_data!;
  }

  /** Opens the page with the stage that the player has reached. If he is still on that page, keeps the shown one. */
  showReached(stage: number): void {
    const { first, end } = pagesOf(stage, this.progress.maxPass, this.stages.length);
    this.m_nListMaxValue = end;
    if (first !== this.currentPage) this.m_nListStarValue = this.currentPage = first;
    this.showPage();
  }

  /** Called when the window opens: the next `showReached` opens the page with the reached stage in any case. */
  reset(): void {
    this.currentPage = -1;
  }

  /** Turns to other stages. `by` is the number of stages, negative to turn back. */
  private turnPage(by: number): void {
    this.m_nListStarValue = Math.max(0, this.m_nListStarValue + by);
    this.view.getTransition('t0').play();
    this.showPage();
  }

  /** Draws the page. Red dots on the arrows lead to chests on other pages that the player can open. */
  private showPage(): void {
    const { view, stages, m_nListStarValue: pageStart, m_nListMaxValue: endOfLastPage } = this;
    const pageEnd = pageStart + PAGE;
    const hasClaimableBox = (otherStages: EndlessStage[]) => otherStages.some((stage) => this.isClaimableBox(stage));
    const previous = view.getChild('btn_left');
    previous.visible = pageStart > 0;
    previous.showRedPoint(hasClaimableBox(stages.slice(0, pageStart)));
    const next = view.getChild('btn_right');
    next.visible = pageEnd < endOfLastPage;
    next.showRedPoint(hasClaimableBox(stages.slice(pageEnd)));
    view.getChild('lst_content').numItems = clamp(endOfLastPage - pageStart, 0, PAGE);
  }

  /**
   * Draws a stage: a battle or a chest. Beside stages ahead of his record, the player sees other players who have
   * reached them.
   */
  private drawStage(index: number, item: UiOf<'FuBen/ChapterWJSL.lst_content_item'>): void {
    const stage = this.stages[this.m_nListStarValue + index];
    const { id, type, name, fblv: neededLevel } = stage;
    const { maxPass: record, mapPlayerData } = this.progress;
    item.name = `endless_${id}`;
    item.getChild('title').text = name;
    item.setPage('status', this.stateOf(stage));
    item.getChild('text_lock').text = TemplateReader.getLanguageById2(Text.OPENS_FROM_LEVEL, neededLevel);
    item.setPage('high', id === record);
    item.setPage('type', type === BOX);

    const box = item.getChild('com_box');
    const boxState = this.boxState(stage);
    box.setPage('cState', boxState);
    repeatWhile(boxState === BoxState.CLAIMABLE, box.getTransition('box'));

    const otherPlayer = id > record ? mapPlayerData.get(id) : undefined;
    item.setPage('showplayer', !!otherPlayer);
    if (otherPlayer)
      ComSlot.setComSlot(
        item.getChild('com_otherplayer'),
        `${GameDataConfig.COST_TYPE_HERO}:${otherPlayer.playerHeadID}`,
      );

    item.offAll(this);
    item.onClick(this, this.onClickStage, [stage, this.isClaimableBox(stage), otherPlayer?.playerUID]);
  }

  /**
   * Called for a tap on a stage: opens a chest that the player has reached. Otherwise shows the profile of the player
   * who is there, or what the chest contains.
   */
  private onClickStage({ id, type, fblv, rewards }: EndlessStage, isReachedBox: boolean, otherPlayer?: number): void {
    if (isReachedBox && CharData.lv >= fblv) InstanceWJSLLogic.sendGetBoxReward(id);
    else if (otherPlayer !== undefined) openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: otherPlayer });
    else if (type === BOX) openPanel(PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP, { rewardsInfo: rewards });
  }

  /** Whether a stage is a chest that the player has reached and not opened. He may still lack the level for it. */
  private isClaimableBox({ id, type }: EndlessStage): boolean {
    return type === BOX && id <= this.progress.maxPass + 1 && !this.progress.mapRewards.has(id);
  }

  private boxState(stage: EndlessStage): BoxState {
    if (this.progress.mapRewards.has(stage.id)) return BoxState.OPENED;
    const canOpen = this.isClaimableBox(stage) && CharData.lv >= stage.fblv;
    return canOpen ? BoxState.CLAIMABLE : BoxState.CLOSED;
  }

  private stateOf({ id, fblv: neededLevel }: EndlessStage): StageState {
    const { curPass: current, maxPass: record } = this.progress;
    if (id < current) return StageState.PASSED;
    const lacksLevel = id > record && CharData.lv < neededLevel;
    if (id === current) return lacksLevel ? StageState.CURRENT_LOCKED : StageState.CURRENT;
    return lacksLevel ? StageState.AHEAD_LOCKED : StageState.AHEAD;
  }
}
