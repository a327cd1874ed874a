import { ActivityLogic } from '../../activity/ActivityLogic';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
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

const NOT_BEGUN_TEXT = 108419;
const IN_CHAPTER_TEXT = 1106047;
const OPENS_IN_TEXT = 1106048;
const HIDDEN = 3;
const UNFINISHED = 0;
const CLAIMABLE = 1;
const TAKEN = 2;
const PLAIN = 2;

type Row = UiOf<'Rise/mission_row'>;

/** The parts of a chapter's page that this class fills. */
interface ChapterView {
  getChild(name: 'lst_mission'): UiList;
  getChild(name: 'com_mission'): UiOf<'Rise/chapter_reward'>;
}

/** Lower part of a chapter's page: its missions, and the reward for completing all of them. */
export class ChapterBlocks {
  private readonly slots: string;
  private readonly missions: UiList;
  private readonly reward: UiOf<'Rise/chapter_reward'>;
  private count = 0;

  /** With `isFirst`, the missions are never hidden: the first chapter is open from the first day. */
  constructor(
    view: ChapterView,
    private readonly chapter: number,
    private readonly isFirst = false,
  ) {
    const missions = (this.missions = view.getChild('lst_mission'));
    const reward = (this.reward = view.getChild('com_mission'));
    this.slots = `${PanelManageIdx.SERVER_MISSION}_${chapter}`;
    missions.setRenderer(this, this.drawMission);
    reward.getChild('lst_rewards').setRenderer(this, this.drawReward);
    reward.getChild('btn_add').onClick(this, () => this.whenBegun(() => TaskLogic.sendChapterReward(chapter)));
  }

  draw(missions: number): void {
    const { chapter, reward } = this;
    this.count = missions;
    this.redrawMissions();
    reward.getChild('lst_rewards').numItems = this.rewards.length;
    const isTaken = TaskLogic.m_mapChapterReward[ServerMissionLogic.getChapterTypeID(chapter)] > 0;
    const isReady = ServerMissionLogic.inst.isFirstRound() && ServerMissionLogic.isChapterReward(chapter);
    reward.setPage('c_state', isTaken ? TAKEN : isReady ? CLAIMABLE : UNFINISHED);
  }

  /** Called every second, since rows may contain a countdown. */
  redrawMissions(): void {
    this.missions.numItems = this.count;
  }

  clear(): void {
    ComSlot_Base.clearSlot(this.slots);
  }

  private get rewards(): string[] {
    return splitList(ActivityLogic.inst.getServerMissionReward(this.chapter));
  }

  private whenBegun(act: () => void): void {
    if (ServerMissionLogic.inst.getChapterID() >= this.chapter) act();
    else prompt(NOT_BEGUN_TEXT);
  }

  private drawReward(index: number, row: UiOf<'Rise/reward_place'>): void {
    row.setPage('cState', PLAIN);
    const slot = ComSlot_Base.getSlot(this.slots, index).show(this.rewards[index]).setCNameshow(0);
    slot.name = 'com_slot';
    slot.setXY(4, 6);
    row.addChildAt(slot, 0);
  }

  private drawMission(index: number, row: Row): void {
    const { chapter, isFirst } = this;
    const missions = ServerMissionLogic.inst;
    const id = missions.getChapterServerMissionID(chapter)[index];
    const template = TemplateReader.getTemplateById(TemplateReader.SERVER_MISSION, id);
    const task = TaskLogic.getTaskData(TaskType.ServerMission, Number(id));
    row.visible = !!template && !!task;
    if (!template || !task) return;
    row.name = `mission_${id}`;
    const state = !isFirst && missions.isHideTask(chapter) ? HIDDEN : task.nStatus;
    row.setPage('c_state', state);
    row.setPage('c_add', state === OPEN);
    row.getChild('text_tips').text =
      chapter === missions.getChapterID() + 1
        ? TemplateReader.getLanguageById2(
            OPENS_IN_TEXT,
            ComFunConfig.frameTime(Math.max(0, Math.floor(missions.getChapterStarTime(chapter) - CharData.time))),
          )
        : TemplateReader.getLanguageById2(IN_CHAPTER_TEXT, chapter);
    row.getChild('title').text = String(index + 1);
    row.getChild('text_aimUnit').text = template.desc;
    const bar = row.getChild('bar_num');
    bar.max = task.nTotalProgress;
    bar.value = task.nProgress;
    bar.text = `${task.nProgress}/${task.nTotalProgress}`;
    ComSlot.setComSlot(row.getChild('com_item'), template.rewards);
    const go = row.getChild('btn_jump');
    const claim = row.getChild('btn_rewards');
    for (const button of [go, claim]) button.offAll(this);
    go.text = goText(template.level && FunctionManage.inst.getOpenLV(template.level));
    go.onClick(this, () => {
      if (template.level && !FunctionManage.inst.IsOpenAndPrompt(template.level)) return;
      const panels = ManageBasis.PanelManage;
      panels.Jump(template.pl_id, template.pl_param, panels.getPanelById(PanelManageIdx.SERVER_MISSION));
    });
    claim.onClick(this, () =>
      this.whenBegun(() => TaskLogic.sendServerMissionReward(TaskType.ServerMission, template.id)),
    );
  }
}
