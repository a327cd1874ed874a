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
import { MOST_STARS } from '../../core/stageStars';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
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
import { showEnemyLeader } from '../figures';
import { hasAttempt } from '../instanceFight';
import type { InstanceYXSLData } from './InstanceYXSLData';
import { InstanceYXSLLogic } from './InstanceYXSLLogic';
import { isMissingTroop, missingStandards, troopOf } from '../standards';
import { chapterOf, fightOf, starBoxes, stagesOf, type StarBox } from './trialRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { BubblePosition } from '../../ui/widgets/CommonBoxReviewData';
import { repeatWhile } from '../repeatWhile';

const { API } = Proto;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_FB_YXSL;
const FIGHT_TEXT = 105194;
const FIRST_TRY_FREE_TEXT = 920023;
const TROOPS_READY_TEXT = 901049;
const CONDITIONS: TextId[] = [901035, 901036, 901037];
const STARS_PER_CHAPTER = 15;
const STARS_PER_BOX = 5;
const ANY_JOB = 0;
const READY_TO_UNLOCK = 2;
const TROOPS = 1;
/** Milliseconds after a battle until the player is asked about new troops. */
const ASK_AFTER_MS = 100;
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

  /** Opens at a battle. If the player returns from one, offers to unlock troops whose items he has won. */
  override onDisplay(record: InstanceYXSLData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryChapter = TemplateReader.getTemplateArray(TemplateReader.FB_HEROCHAPTER);

    // Selects the next battle to win, or the one that a link names. A player who returns to the window keeps his
    // selection, unless he has just fought a battle for the first time.
    const isReturn = !!record?.isBack();
    const hasFoughtNewBattle = this.trials.isNewLevel;
    if (!isReturn || hasFoughtNewBattle) this.showNewest();
    else this.updateChapter();
    this.trials.isNewLevel = false;
    this.updateCount();
    if (record?.levelId && !isReturn) this.turnTo(Number(record.levelId));

    if (record?.isSceneBack) timer.once(ASK_AFTER_MS, this, this.checkCanActivity);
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

  /** Selects the next battle to win in the shown chapter, or the first one if all unlocked battles are won. */
  private chooseStage(): void {
    const stages = stagesOf(this.m_aryChapter[this.m_curSelChapterIdx]?.id ?? 1);
    const lastUnlocked = stages.findLastIndex((stage) => this.trials.getIsUnLockLevel(stage));
    const isWon = !!this.trials.getTrialsInfo()[stages[lastUnlocked]];
    this.m_curSelInstanceIdx = lastUnlocked < 0 || isWon ? 0 : lastUnlocked;
  }

  private openChapter(index: number): void {
    if (!this.m_aryChapter[index]) return;
    this.m_curSelChapterIdx = index;
    this.chooseStage();
    this.updateChapter();
    this.view.getChild('lst_chapter').scrollToView(Math.max(0, index - 1), true);
  }

  /** Opens the chapter of a stage (battle) and selects the stage. */
  turnTo(stage: number): void {
    const chapterIndex = this.m_aryChapter.findIndex(({ id }) => id === chapterOf(stage));
    const stageIndex = stagesOf(chapterOf(stage)).indexOf(stage);
    if (chapterIndex < 0 || stageIndex < 0) {
      report(`关卡信息未找到, levelId:${stage}`);
      return;
    }
    this.openChapter(chapterIndex);
    this.m_curSelInstanceIdx = stageIndex;
    this.updateChapter();
  }

  /** Shows the selected chapter. */
  private updateChapter(): void {
    const { view } = this;
    const chapter = this.m_aryChapter[this.m_curSelChapterIdx];
    if (!chapter) return;
    const list = view.getChild('lst_chapter');
    list.numItems = this.m_aryChapter.length;
    list.selectedIndex = this.m_curSelChapterIdx;

    // Red dots at the arrows lead to a chest to open. The chapters beside the selected one are visible and have their
    // own.
    const chaptersWithBox = this.trials.aryBoxCanGet;
    const [previous, next] = [chapter.id - 1, chapter.id + 1];
    view.getChild('btn_prev').showRedPoint(chaptersWithBox.some((other) => other < previous));
    view.getChild('btn_next').showRedPoint(chaptersWithBox.some((other) => other > next));

    this.m_aryLevel = stagesOf(chapter.id).flatMap(
      (id) => TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, id) ?? [],
    );
    const stages = view.getChild('lst_level');
    stages.numItems = this.m_aryLevel.length;
    stages.selectedIndex = this.m_curSelInstanceIdx;
    this.upStar(chapter);
    this.updateInstance();
  }

  /** Draws a chapter with the player's stars, or with the level that unlocks it. */
  private drawChapter(index: number, card: UiOf<'FuBen/ChapterHero.lst_chapter_item'>): void {
    const chapter = this.m_aryChapter[index];
    card.name = `chapter_${chapter.id}`;
    card.setPage('c_status', !this.trials.getIsUnLockChapter(chapter));
    card.getChild('com_hero').getChild('lod_hero').url = ResConfig.getArmyAllBodyUrl(chapter.Img);
    card.getChild('text_name').text = chapter.name;
    const stars = card.getChild('text_star');
    stars.title = `${this.trials.starsOf(chapter.id)}/${STARS_PER_CHAPTER}`;
    stars.icon = 'ui://Common/img_star_yellow';
    const condition = card.getChild('text_openlv');
    condition.visible = CharData.lv < chapter.userLv;
    condition.text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, chapter.userLv);
    card.getChild('img_redpoint').visible = this.trials.isShowRedPoint(chapter.id);
    card.offAll(this);
    card.onClick(this, this.openChapter, [index]);
  }

  /** Draws a battle of the chapter with the player's stars. */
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

  /** The player's stars in the selected battle; 0 if he has never won it. */
  private get stars(): number {
    return this.trials.getTrialsInfo()[this.m_curInstance?.id ?? 0]?.star ?? 0;
  }

  /**
   * Shows the selected battle: its rule for the team, its enemies' power, the conditions for stars, and its rewards.
   */
  private updateInstance(): void {
    const { m_curInstance: stage, view } = this;
    if (!stage) return;
    const detail = view.getChild('com_detail');
    detail.getChild('text_name').text = stage.name;
    detail.getChild('text_bantext').text = stage.bantxt;
    showEnemyLeader(detail.getChild('lod_enemy'), fightOf(stage.id));
    detail.setPage('c_active', this.trials.getIsUnLockLevel(stage.id));
    detail.getChild('lst_condition').numItems = CONDITIONS.length;

    const isStrongEnough = CharData.TotalPower >= stage.power_show;
    const power = detail.getChild('text_recommend');
    power.text = TemplateReader.getLanguageById(Text.RECOMMENDED_POWER) + ComFunConfig.frameValue2(stage.power_show);
    power.color = isStrongEnough ? GameDataConfig.RGB_C_Yellow : GameDataConfig.RGB_C_JINGSHIHONGColor;

    const fightButton = detail.getChild('btn_go');
    fightButton.title = TemplateReader.getLanguageById(this.stars === MOST_STARS ? Text.SWEEP : FIGHT_TEXT);
    fightButton.showRedPoint(this.trials.isWinnable(stage.id));

    // The rewards of each victory, and after them those for the first victory with all stars.
    this.rewards = [
      ...splitList(stage.rewards_show).map((text) => ({ text, forStars: false })),
      ...splitList(stage.firstStarReward).map((text) => ({ text, forStars: true })),
    ];
    view.getChild('lst_rewards').numItems = this.rewards.length;
    // A reward may unlock a troop or raise its star. Then a note says how many more of these standards the player
    // needs.
    const standard = this.rewards.findLast(({ text }) => troopOf(text));
    detail.getChild('text_desc1').text = standard ? missingStandards(standard.text) : '';
    this.updateCount();
  }

  /** Shows the attempts left today. The first victory in a battle needs none. */
  private updateCount(): void {
    const attemptsLeft = VipData.getSurplusValue(BATTLE_TYPE);
    this.view.getChild('com_detail').getChild('text_times').text = TemplateReader.getLanguageById2(
      this.stars ? Text.ATTEMPTS_LEFT : FIRST_TRY_FREE_TEXT,
      attemptsLeft,
    );
    const canSweep = this.stars === MOST_STARS && attemptsLeft > 0;
    this.view.getChild('ani_button').visible = canSweep;
  }

  private drawCondition(index: number, cell: UiOf<'FuBen/ChapterHero.com_detail.lst_condition_item'>): void {
    cell.getChild('title').text = TemplateReader.getLanguageById(CONDITIONS[index]);
    cell.setPage('c_active', index < this.stars);
  }

  /** Draws a reward, with marks if it is one for all stars, if the player has these, and if it unlocks a new troop. */
  private drawReward(index: number, cell: UiOf<'FuBen/ChapterHero.lst_rewards_item'>): void {
    const { text: reward, forStars } = this.rewards[index];
    const hasAllStars = this.stars === MOST_STARS;
    const unlocksNewTroop = isMissingTroop(troopOf(reward));
    cell.setPage('c_status', forStars);
    cell.setPage('c_had', hasAllStars);
    ComSlot.setComSlot(cell.getChild('com_icon'), reward);
    cell.setPage('c_have', unlocksNewTroop);
  }

  /** Shows the player's stars in a chapter, and the chests that he gets for them. */
  private upStar(chapter: ChapterRow): void {
    const { view } = this;
    const stars = this.trials.starsOf(chapter.id);
    view.getChild('bar_star').value = stars;
    view.getChild('text_star').text = `${stars}/${STARS_PER_CHAPTER}`;
    for (const box of starBoxes(chapter.starReward)) if (box.stars in BOXES) this.drawBox(chapter.id, box);
  }

  /** Draws a chest for stars. A tap claims it, or shows its contents while it cannot be claimed. */
  private drawBox(chapterId: number, { stars, reward }: StarBox): void {
    const box = this.view.getChild(BOXES[stars as keyof typeof BOXES]);
    const isClaimed = this.trials.claimed(chapterId).includes(stars);
    const isClaimable = !isClaimed && this.trials.starsOf(chapterId) >= stars;
    const picture = stars / STARS_PER_BOX + 1;
    box.icon = `ui://Common/box${picture}${isClaimed ? '_open' : ''}`;
    box.getChild('img_bg').visible = isClaimable;
    repeatWhile(isClaimable, box.getTransition('box'));
    box.offAll(this);
    box.onClick(this, () => {
      if (isClaimable) InstanceYXSLLogic.sendHeroTrialsReward({ chapterId, star: stars });
      else openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward, ArrowState: BubblePosition.BELOW, BoxCom: box });
    });
    // A bubble above an unclaimed chest shows an item in it that unlocks a troop.
    announceStandard(box, isClaimed ? '' : reward);
  }

  /** Fights the selected battle. If the player has all its stars, wins it again without a battle. */
  private onClickGoToFight(): void {
    const { m_curInstance: stage, stars } = this;
    if (!stage) return;
    const isFree = !stars;
    if (!isFree && !hasAttempt(BATTLE_TYPE)) return;
    if (stars === MOST_STARS) InstanceYXSLLogic.sendHeroTrialsMopup({ instId: stage.id });
    else InstanceYXSLLogic.fight(stage.id);
  }

  /**
   * If the player has enough standards (items) to unlock a troop, offers to open the window with the troops. Waits
   * until the animation of a chest has ended.
   */
  private checkCanActivity(): void {
    const isOpeningChest =
      ComBoxAnimation.WAIT_TO_SHOW || ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.COMMON_BOXANIMATION);
    if (isOpeningChest || !CampData.inst.getCampByType(ANY_JOB, READY_TO_UNLOCK).length) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      popupID: MessageBoxID.TURNOVER_ACTIVITY_CAMP,
      content: TemplateReader.getLanguageById(TROOPS_READY_TEXT),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: TROOPS })),
    });
  }

  private get trials() {
    return InstanceYXSLLogic.data;
  }
}

/** A bubble above a chest announces an item that unlocks a troop, if the chest contains one. */
function announceStandard(box: UiButton<'FuBen/star_chest'>, rewards: string): void {
  const standard = splitList(rewards).findLast(unlocksTroop);
  box.setPage('c_icon', !!standard);
  if (standard) ComSlot.setComSlot(box.getChild('btn_item').getChild('com_item'), standard);
  repeatWhile(!!standard, box.getTransition('ani_bubble'));
}

function unlocksTroop(reward: string): boolean {
  const item = itemRow(reward.split(':')[1]);
  return item?.type === GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT && item.funid === 1;
}
