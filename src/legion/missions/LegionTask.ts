import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitPlaces } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { LegionBossData } from '../LegionBossData';
import { LegionData } from '../LegionData';

const STARTS_IN_TEXT = 601456;
const ENDS_IN_TEXT = 601457;

/** Value of `show`, the place in the list, for activities that are not listed. */
const HIDDEN = 0;

type Row = TableRows['FACTION_FB'];
type RaceRow = TableRows['FACTION_RACE'];

/** The legion's common activities, each with a picture that opens its window. */
export class LegionTask extends Page<'Legion/LegionTask'> {
  private rows: Row[] = [];

  constructor() {
    super('Legion/LegionTask');
    this.view.getChild('list_content').setRenderer(this, this.draw);
  }

  /** Lists the activities in the order of the table. They show countdowns, so they are drawn every second. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_FB)
      .filter(({ show: place }) => place !== HIDDEN)
      .sort((a, b) => a.show - b.show || a.id - b.id);
    this.update();
    for (const event of [
      E.LEGION_TASK_UPDATE,
      E.LEGION_BOSS_STATUS_UP,
      E.LEGION_MISSION_PERSON_UPDATE,
      E.LEGION_PRESTIGE_TASK,
      E.EVENT_PUBLIC_TIMER_1S,
    ])
      GameEventManager.on(event, this, this.update);
    return true;
  }

  private update(): void {
    this.view.getChild('list_content').numItems = this.rows.length;
  }

  /** Shows an activity with its picture, or from which level it opens. The race shows when it starts or ends. */
  private draw(index: number, item: UiOf<'Legion/LegionTask.list_content_item'>): void {
    const row = this.rows[index];
    const race = row.panel === P.LEGION_TASK_RACE ? currentRace() : undefined;
    const isOpen = !!FunctionManage.inst.IsOpen(row.id);
    const raceCountdown = race ? raceTime() : '';

    item.name = `entry_${row.id}`;
    const isLocked = !isOpen;
    item.setPage('status', isLocked);
    item.getChild('text_loceked').text = TemplateReader.getLanguageById2(
      Text.OPENS_FROM_LEVEL,
      FunctionManage.inst.getOpenLV(row.id),
    );
    item.getChild('text_name').text = row.name;
    item.getChild('text_tip').text = raceCountdown;
    item.getChild('img_tip').visible = isLocked || !!raceCountdown;

    // Each race has its own picture.
    const picture = race?.pic ?? row.img;
    const isBoss = row.panel === P.LEGION_LIST_BOSS;
    item.getChild('icon').url = isBoss
      ? ResConfig.getLegionTaskItemBossBg()
      : ResConfig.getLegionTaskItemRaceBg(picture);

    item.showRedPoint(RED_DOTS[row.panel]?.() ?? false);
    this.drawHelp(row, race, item);
    item.offAll(this);
    item.onClick(this, this.openActivity, [row]);
  }

  /** Shows a help button for an activity that has a help text. Each race (contest between legions) has its own text. */
  private drawHelp(row: Row, race: RaceRow | undefined, item: UiOf<'Legion/LegionTask.list_content_item'>): void {
    const raceHelp = race && TemplateReader.getLanguageById2(race.memo as TextId, ...splitPlaces(race.scoreData));
    const helpText = row.info ? TemplateReader.getLanguageById(row.info as TextId) : raceHelp;
    const button = item.getChild('btn_help');
    button.visible = !!helpText;
    button.offAll(this);
    button.onClick(this, (event: { stop(): void }) => {
      // The button lies on the picture that opens the activity.
      event.stop();
      openPanel(P.COMMON_DESCRIPTIONWINDOW, { str: helpText, button });
    });
  }

  private openActivity({ panel }: Row): void {
    const isOtherActivity = panel !== P.LEGION_TASK_RACE;
    if (isOtherActivity || isRaceRunning()) openPanel(panel as P);
    else prompt(Text.EVENT_CLOSED);
  }
}

const RED_DOTS: Record<number, () => boolean> = {
  [P.LEGION_TASK_RACE]: () => !!currentRace() && LegionData.isTaskRaceShowRedDot(),
  [P.LEGION_LIST_BOSS]: () => LegionBossData.IsShowRedPoint(),
  [P.LEGION_MISSION]: () => LegionData.isMissionShowRedDot(),
  [P.LEGION_ACHIEVEMENT]: () => ManageBasis.TaskLogic.isShowRedDot_Achievement(0),
};

/** Table row of the current race between the legions. Before it starts, that of the coming one. */
const currentRace = (): RaceRow | undefined =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, LegionData.inst.getLegionTaskRace()?.m_nRaceID ?? 0);

function isRaceRunning(): boolean {
  const { m_nStarTime = 0, m_nEndTime = 0 } = LegionData.inst.getLegionTaskRace() ?? {};
  const now = CharData.time;
  return m_nStarTime <= now && now < m_nEndTime;
}

/** Text for the time until the race between the legions starts or ends; empty after its end. */
function raceTime(): string {
  const { m_nStarTime, m_nEndTime } = LegionData.inst.getLegionTaskRace()!;
  const now = CharData.time;
  if (now < m_nStarTime)
    return TemplateReader.getLanguageById2(STARTS_IN_TEXT, ComFunConfig.frameTime(m_nStarTime - now));
  return now < m_nEndTime
    ? TemplateReader.getLanguageById2(ENDS_IN_TEXT, ComFunConfig.frameTime(m_nEndTime - now))
    : '';
}
