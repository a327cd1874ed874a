import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { thenGuideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CampData } from '../../hero/troops/CampData';
import { itemRow } from '../../items/itemRow';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ComBoxAnimation } from '../../ui/widgets/ComBoxAnimation';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { hasAttempt } from '../instanceFight';
import type { InstanceYXSLData } from './InstanceYXSLData';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { isMissingTroop, missingStandards, troopOf } from '../standards';
import { chapterOf, MOST_STARS, starBoxes, stagesOf } from './trialRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const FIGHT_TEXT = 105194;
const FIRST_TRY_FREE_TEXT = 920023;
const TROOPS_READY_TEXT = 901049;
const CONDITIONS: TextId[] = [901035, 901036, 901037];
const STARS_PER_CHAPTER = 15;
const READY_TO_UNLOCK = 2;
const BOXES = { 5: 'btn_star5', 10: 'btn_star10', 15: 'btn_star15' } as const;

type ChapterRow = RowOf<typeof TemplateReader.FB_HEROCHAPTER>;
type StageRow = RowOf<typeof TemplateReader.FB_HEROCINST>;

/**
 * Main window of the hero trials: the chapters, the stages (battles) of the selected one, and conditions and rewards of
 * a stage.
 */
export class InstanceYXSL extends QF_Dialog<'FuBen/ChapterHero'> {
  private m_aryChapter: ChapterRow[] = [];
  private m_curSelChapterIdx = 0;
  private m_aryLevel: StageRow[] = [];
  private m_curSelInstanceIdx = 0;
  private rewards: { text: string; forStars: boolean }[] = [];

  constructor() {
    super('FuBen/ChapterHero');
    const { view } = this;
    const chapters = view.getChild('lst_chapter');
    chapters.setVirtual();
    chapters.setRenderer(this, this.drawChapter);
    view.getChild('lst_level').setRenderer(this, this.drawStage);
    view.getChild('lst_rewards').setRenderer(this, this.drawReward);
    const detail = view.getChild('com_detail');
    detail.getChild('lst_condition').setRenderer(this, this.drawCondition);
    detail.getChild('btn_go').onClick(this, this.onClickGoToFight);
    view.getChild('btn_prev').onClick(this, () => this.openChapter(this.m_curSelChapterIdx - 1));
    view.getChild('btn_next').onClick(this, () => this.openChapter(this.m_curSelChapterIdx + 1));
    view.getChild('btn_soldier').onClick(this, () => {
      this.closeInterface();
      openPanel(PanelManageIdx.PUB_DLG, { param: 'tab_1' });
    });
    view
      .getChild('btn_shop')
      .onClick(this, () =>
        openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_FB_YXSL }, thenGuideDone()),
      );
    view.getChild('bar_star').max = STARS_PER_CHAPTER;
  }

  private get trials() {
    return InstanceYXSLLogic.data;
  }

  override onDisplay(record: InstanceYXSLData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryChapter = TemplateReader.getTemplateArray(TemplateReader.FB_HEROCHAPTER);
    const isReturn = !!record?.isBack();
    if (!isReturn || this.trials.isNewLevel) this.showNewest();
    else this.updateChapter();
    this.trials.isNewLevel = false;
    this.updateCount();
    if (record?.levelId && !isReturn) this.turnTo(Number(record.levelId));
    if (record?.isSceneBack) timer.once(100, this, this.checkCanActivity);
    this.view.getChild('btn_soldier').visible = !!FunctionManage.inst.IsOpen(FunctionManageIdx.PUB_ARMY_SENIOR);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_HERO_CHAPTER);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignGetHeroTrialsInfoReq, this, this.onData);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.updateCount);
    GameEventManager.on(GameEventType.COMMON_BOXANIMATION_OBTAINITEM_ONHIDE, this, this.checkCanActivity);
    GameEventManager.on(GameEventType.TURNOVER_ONHIDE, this, this.checkCanActivity);
    return true;
  }

  protected override belongingsChanged(): void {
    this.updateInstance();
  }

  /**
   * If the player has won a new stage (battle) without leaving the window, shows the next one. Other updates keep his
   * selection.
   */
  private onData(): void {
    const { isNewLevel, curLevel } = this.trials;
    if (isNewLevel && this.trials.getTrialsInfo()[curLevel]) {
      this.trials.isNewLevel = false;
      this.showNewest();
    } else this.updateChapter();
  }

  /** Selects the last unlocked chapter, and in it the next stage (battle) to win. */
  private showNewest(): void {
    this.m_curSelChapterIdx = Math.max(
      0,
      this.m_aryChapter.findLastIndex((row) => this.trials.getIsUnLockChapter(row)),
    );
    this.chooseStage();
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, this.m_curSelChapterIdx - 1));
  }

  private chooseStage(): void {
    const stages = stagesOf(this.m_aryChapter[this.m_curSelChapterIdx]?.id ?? 1);
    const last = stages.findLastIndex((stage) => this.trials.getIsUnLockLevel(stage));
    this.m_curSelInstanceIdx = last < 0 || this.trials.getTrialsInfo()[stages[last]] ? 0 : last;
  }

  private openChapter(index: number): void {
    if (!this.m_aryChapter[index]) return;
    this.m_curSelChapterIdx = index;
    this.chooseStage();
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, index - 1), true);
  }

  turnTo(stage: number): void {
    const chapter = this.m_aryChapter.findIndex(({ id }) => id === chapterOf(stage));
    const place = stagesOf(chapterOf(stage)).indexOf(stage);
    if (chapter < 0 || place < 0) {
      report(`关卡信息未找到, levelId:${stage}`);
      return;
    }
    this.openChapter(chapter);
    this.m_curSelInstanceIdx = place;
    this.updateChapter();
  }

  private updateChapter(): void {
    const { view, trials } = this;
    const row = this.m_aryChapter[this.m_curSelChapterIdx];
    if (!row) return;
    const list = view.getChild('lst_chapter');
    list.numItems = this.m_aryChapter.length;
    list.selectedIndex = this.m_curSelChapterIdx;
    const waiting = trials.aryBoxCanGet;
    view.getChild('btn_prev').showRedPoint(waiting.some((id) => id < row.id - 1));
    view.getChild('btn_next').showRedPoint(waiting.some((id) => id > row.id + 1));
    this.m_aryLevel = stagesOf(row.id).flatMap(
      (id) => TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, id) ?? [],
    );
    this.showStages();
    this.upStar(row);
    this.updateInstance();
  }

  private drawChapter(index: number, card: UiOf<'FuBen/ChapterHero.lst_chapter_item'>): void {
    const row = this.m_aryChapter[index];
    const isOpen = this.trials.getIsUnLockChapter(row);
    card.name = `chapter_${row.id}`;
    card.setPage('c_status', isOpen ? 0 : 1);
    card.getChild('com_hero').getChild('lod_hero').url = ResConfig.getArmyAllBodyUrl(row.Img);
    card.getChild('text_name').text = row.name;
    const stars = card.getChild('text_star');
    stars.title = `${this.trials.starsOf(row.id)}/${STARS_PER_CHAPTER}`;
    stars.icon = 'ui://Common/img_star_yellow';
    const level = card.getChild('text_openlv');
    level.visible = CharData.lv < row.userLv;
    level.text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, row.userLv);
    card.getChild('img_redpoint').visible = this.trials.isShowRedPoint(row.id);
    card.offAll(this);
    card.onClick(this, this.openChapter, [index]);
  }

  private showStages(): void {
    const list = this.view.getChild('lst_level');
    list.numItems = this.m_aryLevel.length;
    list.selectedIndex = this.m_curSelInstanceIdx;
  }

  private drawStage(index: number, cell: UiOf<'FuBen/ChapterHero.lst_level_item'>): void {
    const { id, name } = this.m_aryLevel[index];
    cell.name = `stage_${id}`;
    cell.getChild('text_name').text = name;
    cell.setPage('c_status', this.trials.getIsUnLockLevel(id));
    cell.getChild('com_star').setPage('c_star', this.trials.getTrialsInfo()[id]?.star ?? 0);
    cell.offAll(this);
    cell.onClick(this, () => {
      this.m_curSelInstanceIdx = index;
      this.updateInstance();
    });
  }

  private get m_curInstance(): StageRow | undefined {
    return this.m_aryLevel[this.m_curSelInstanceIdx];
  }

  private get stars(): number {
    return this.trials.getTrialsInfo()[this.m_curInstance?.id ?? 0]?.star ?? 0;
  }

  private updateInstance(): void {
    const { m_curInstance: stage, view, stars } = this;
    if (!stage) return;
    const detail = view.getChild('com_detail');
    const isOpen = this.trials.getIsUnLockLevel(stage.id);
    detail.getChild('text_name').text = stage.name;
    detail.getChild('text_bantext').text = stage.bantxt;
    detail.setPage('c_active', isOpen);
    detail.getChild('lst_condition').numItems = CONDITIONS.length;
    const power = detail.getChild('text_recommend');
    power.text = TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(stage.power_show);
    power.color =
      CharData.TotalPower >= stage.power_show ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_JINGSHIHONGColor;
    const go = detail.getChild('btn_go');
    go.title = TemplateReader.getLanguageById(stars === MOST_STARS ? Text.SWEEP : FIGHT_TEXT);
    go.showRedPoint(this.trials.isWinnable(stage.id));
    this.rewards = [
      ...splitList(stage.rewards_show).map((text) => ({ text, forStars: false })),
      ...splitList(stage.firstStarReward).map((text) => ({ text, forStars: true })),
    ];
    detail.getChild('text_desc1').text = '';
    view.getChild('lst_rewards').numItems = this.rewards.length;
    this.updateCount();
  }

  private updateCount(): void {
    const attemptsLeft = VipData.getSurplusValue(BATTLE_TYPE);
    this.view.getChild('com_detail').getChild('text_times').text = TemplateReader.getLanguageById2(
      this.stars ? Text.ATTEMPTS_LEFT : FIRST_TRY_FREE_TEXT,
      attemptsLeft,
    );
    this.view.getChild('ani_button').visible = this.stars === MOST_STARS && attemptsLeft > 0;
  }

  private drawCondition(index: number, cell: UiOf<'FuBen/ChapterHero.com_detail.lst_condition_item'>): void {
    cell.getChild('title').text = TemplateReader.getLanguageById(CONDITIONS[index]);
    cell.setPage('c_active', index < this.stars);
  }

  private drawReward(index: number, cell: UiOf<'FuBen/ChapterHero.lst_rewards_item'>): void {
    const { text, forStars } = this.rewards[index];
    const isTaken = this.stars === MOST_STARS;
    cell.setPage('c_status', forStars);
    cell.setPage('c_had', isTaken);
    ComSlot.setComSlot(cell.getChild('com_icon'), text);
    const troop = troopOf(text);
    cell.setPage('c_have', isMissingTroop(troop));
    if (troop) this.view.getChild('com_detail').getChild('text_desc1').text = missingStandards(text);
  }

  private upStar({ id, starReward }: ChapterRow): void {
    const { view, trials } = this;
    const sum = trials.starsOf(id);
    const claimed = trials.claimed(id);
    view.getChild('bar_star').value = sum;
    view.getChild('text_star').text = `${sum}/${STARS_PER_CHAPTER}`;
    for (const { stars, reward } of starBoxes(starReward)) {
      const name = BOXES[stars as keyof typeof BOXES];
      if (!name) continue;
      const box = view.getChild(name);
      const isClaimed = claimed.includes(stars);
      const isClaimable = !isClaimed && sum >= stars;
      box.icon = `ui://Common/box${stars / 5 + 1}${isClaimed ? '_open' : ''}`;
      box.getChild('img_bg').visible = isClaimable;
      if (isClaimable) box.getTransition('box').play(undefined, -1);
      else box.getTransition('box').stop();
      box.offAll(this);
      box.onClick(this, () => {
        if (isClaimable) InstanceYXSLLogic.sendHeroTrialsReward({ chapterId: id, star: stars });
        else openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward, ArrowState: 0, BoxCom: box });
      });
      const standard = isClaimed ? undefined : splitList(reward).findLast(unlocksTroop);
      box.setPage('c_icon', standard ? 1 : 0);
      if (standard) {
        ComSlot.setComSlot(box.getChild('btn_item').getChild('com_item'), standard);
        box.getTransition('ani_bubble').play(undefined, -1);
      } else box.getTransition('ani_bubble').stop();
    }
  }

  private onClickGoToFight(): void {
    const { m_curInstance: stage, stars } = this;
    if (!stage || (stars && !hasAttempt(BATTLE_TYPE))) return;
    if (stars === MOST_STARS) InstanceYXSLLogic.sendHeroTrialsMopup({ instId: stage.id });
    else InstanceYXSLLogic.fight(stage.id);
  }

  /** If the player has enough standards (items) to unlock a troop, offers to open the window with the troops. */
  private checkCanActivity(): void {
    if (ComBoxAnimation.WAIT_TO_SHOW || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_BOXANIMATION)) return;
    if (!CampData.inst.getCampByType(0, READY_TO_UNLOCK).length) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      popupID: MessageBoxID.TURNOVER_ACTIVITY_CAMP,
      content: TemplateReader.getLanguageById(TROOPS_READY_TEXT),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 1 })),
    });
  }
}

function unlocksTroop(reward: string): boolean {
  const item = itemRow(reward.split(':')[1]);
  return item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && item.funid === 1;
}
