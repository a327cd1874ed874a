import { getServerMissionReward } from '../../activity/festivals';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import type { TableRows } from '../../core/TableRows';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import { OPEN } from '../../tasks/TaskData';
import { TaskLogic } from '../../tasks/TaskLogic';
import { TaskType } from '../../tasks/TaskType';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { ComSlot_Base } from '../../ui/widgets/ComSlot_Base';
import { goText } from '../goText';
import { ServerMissionLogic } from '../ServerMissionLogic';

// All players of a new server work on missions together, chapter by chapter. Each chapter has a page of its own. This
// class draws what all these pages have in common: the missions, and the reward for completing all of them.
//
// The page calls `draw` when something has changed, and `redrawMissions` every second, because rows may contain a
// countdown.

const NOT_BEGUN_TEXT = 108419;
const IN_CHAPTER_TEXT = 1106047;
const OPENS_IN_TEXT = 1106048;
/** Page of a mission's controller "c_state" after those for its status: only says when its chapter begins. */
const HIDDEN_PAGE = 3;
/** Page of an item's controller "cState". */
const WITHOUT_GLOW = 2;

/** Pages of the controller "c_state" of the reward for the whole chapter. */
enum ChapterReward {
  UNFINISHED,
  CLAIMABLE,
  TAKEN,
}

type Row = UiOf<'Rise/mission_row'>;

/** The parts of a chapter's page that this class fills. */
interface ChapterView {
  getChild(name: 'lst_mission'): UiList;
  getChild(name: 'com_mission'): UiOf<'Rise/chapter_reward'>;
}

/** Lower part of a chapter's page: its missions, and the reward for the whole chapter. */
export class ChapterBlocks {
  private readonly slots: string;
  private readonly missions: UiList;
  private readonly reward: UiOf<'Rise/chapter_reward'>;
  private missionCount = 0;

  /** With `isFirstChapter`, the missions are never hidden: the first chapter is open from the first day. */
  constructor(
    view: ChapterView,
    private readonly chapter: number,
    private readonly isFirstChapter = false,
  ) {
    const missions = (this.missions = view.getChild('lst_mission'));
    const reward = (this.reward = view.getChild('com_mission'));
    this.slots = `${PanelManageIdx.SERVER_MISSION}_${chapter}`;
    missions.setRenderer(this, this.drawMission);
    reward.getChild('lst_rewards').setRenderer(this, this.drawReward);
    reward.getChild('btn_add').onClick(this, () => this.whenBegun(() => TaskLogic.sendChapterReward(chapter)));
  }

  /** Draws the chapter's first missions, as many as its page has room for, and the reward for completing all. */
  draw(missionCount: number): void {
    this.missionCount = missionCount;
    this.redrawMissions();
    this.reward.getChild('lst_rewards').numItems = this.rewards.length;
    this.reward.setPage('c_state', this.chapterReward());
  }

  /** Called every second, since rows may contain a countdown. */
  redrawMissions(): void {
    this.missions.numItems = this.missionCount;
  }

  /** Shows a mission with its progress and reward. Missions of a later chapter may be hidden until it begins. */
  private drawMission(index: number, row: Row): void {
    const { chapter, isFirstChapter } = this;
    const missions = ServerMissionLogic.inst;
    const id = missions.getChapterServerMissionID(chapter)[index];
    const template = TemplateReader.getTemplateById(TemplateReader.SERVER_MISSION, id);
    const task = TaskLogic.getTaskData(TaskType.ServerMission, Number(id));
    row.visible = !!template && !!task;
    if (!template || !task) return;

    row.name = `mission_${id}`;
    const isHidden = !isFirstChapter && missions.isHideTask(chapter);
    const page = isHidden ? HIDDEN_PAGE : task.nStatus;
    row.setPage('c_state', page);
    const isInProgress = page === OPEN;
    row.setPage('c_add', isInProgress);
    row.getChild('text_tips').text = this.openingText();
    row.getChild('title').text = String(index + 1);
    row.getChild('text_aimUnit').text = template.desc;

    const bar = row.getChild('bar_num');
    bar.max = task.nTotalProgress;
    bar.value = task.nProgress;
    bar.text = `${task.nProgress}/${task.nTotalProgress}`;
    ComSlot.setComSlot(row.getChild('com_item'), template.rewards);
    this.drawButtons(template, row);
  }

  /** Text for a hidden mission: the time until its chapter begins, or only the chapter if others come before it. */
  private openingText(): string {
    const { chapter } = this;
    const missions = ServerMissionLogic.inst;
    const isNext = chapter === missions.getChapterID() + 1;
    if (!isNext) return TemplateReader.getLanguageById2(IN_CHAPTER_TEXT, chapter);
    const secondsLeft = Math.max(0, Math.floor(missions.getChapterStarTime(chapter) - CharData.time));
    return TemplateReader.getLanguageById2(OPENS_IN_TEXT, ComFunConfig.frameTime(secondsLeft));
  }

  /** Draws the button that leads to the feature for a mission, and the one that claims its reward. */
  private drawButtons(template: TableRows['SERVER_MISSION'], row: Row): void {
    // Despite its name, the column `level` contains the id of the feature that the mission needs.
    const { id, level: featureId, pl_id, pl_param } = template;
    const goButton = row.getChild('btn_jump');
    const claimButton = row.getChild('btn_rewards');
    for (const button of [goButton, claimButton]) button.offAll(this);
    goButton.text = goText(featureId && FunctionManage.inst.getOpenLV(featureId));
    goButton.onClick(this, () => {
      const isLocked = featureId && !FunctionManage.inst.IsOpenAndPrompt(featureId);
      if (isLocked) return;
      const panels = ManageBasis.PanelManage;
      panels.Jump(pl_id, pl_param, panels.getPanelById(PanelManageIdx.SERVER_MISSION));
    });
    claimButton.onClick(this, () =>
      this.whenBegun(() => TaskLogic.sendServerMissionReward(TaskType.ServerMission, id)),
    );
  }

  private chapterReward(): ChapterReward {
    const { chapter } = this;
    const isTaken = TaskLogic.m_mapChapterReward[ServerMissionLogic.getChapterTypeID(chapter)] > 0;
    if (isTaken) return ChapterReward.TAKEN;
    // When the chapters have ended, the server sends unclaimed rewards by mail.
    const haveChaptersEnded = !ServerMissionLogic.inst.isFirstRound();
    const canClaim = !haveChaptersEnded && ServerMissionLogic.isChapterReward(chapter);
    return canClaim ? ChapterReward.CLAIMABLE : ChapterReward.UNFINISHED;
  }

  /** Shows an item of the reward for the whole chapter. */
  private drawReward(index: number, row: UiOf<'Rise/reward_place'>): void {
    row.setPage('cState', WITHOUT_GLOW);
    const slot = ComSlot_Base.getSlot(this.slots, index).show(this.rewards[index]).setCNameshow(0);
    slot.name = 'com_slot';
    slot.setXY(4, 6);
    row.addChildAt(slot, 0);
  }

  /** Rewards of a chapter can only be claimed after it has begun, even if its missions are done already. */
  private whenBegun(claim: () => void): void {
    if (ServerMissionLogic.inst.getChapterID() >= this.chapter) claim();
    else prompt(NOT_BEGUN_TEXT);
  }

  private get rewards(): string[] {
    return splitList(getServerMissionReward(this.chapter));
  }

  clear(): void {
    ComSlot_Base.clearSlot(this.slots);
  }
}
