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

type Row = TableRows['FACTION_FB'];

/** The legion's common activities, each with a picture that opens its window. */
export class LegionTask extends Page<'Legion/LegionTask'> {
  private rows: Row[] = [];

  constructor() {
    super('Legion/LegionTask');
    this.view.getChild('list_content').setRenderer(this, this.draw);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.rows = TemplateReader.getTemplateArray(TemplateReader.FACTION_FB)
      .filter(({ show }) => show !== 0)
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

  private draw(index: number, item: UiOf<'Legion/LegionTask.list_content_item'>): void {
    const row = this.rows[index];
    const isRace = row.panel === P.LEGION_TASK_RACE;
    const race = isRace ? currentRace() : undefined;
    const help = item.getChild('btn_help');
    const str = row.info
      ? TemplateReader.getLanguageById(row.info as TextId)
      : race && TemplateReader.getLanguageById2(race.memo as TextId, ...splitPlaces(race.scoreData));
    item.name = `entry_${row.id}`;
    const isOpen = !!FunctionManage.inst.IsOpen(row.id);
    const tip = race ? raceTime() : '';
    item.setPage('status', isOpen ? 0 : 1);
    item.getChild('text_loceked').text = TemplateReader.getLanguageById2(
      Text.OPENS_FROM_LEVEL,
      FunctionManage.inst.getOpenLV(row.id),
    );
    item.getChild('text_name').text = row.name;
    item.getChild('text_tip').text = tip;
    item.getChild('img_tip').visible = !isOpen || !!tip;
    item.getChild('icon').url =
      row.panel === P.LEGION_LIST_BOSS
        ? ResConfig.getLegionTaskItemBossBg()
        : ResConfig.getLegionTaskItemRaceBg(race?.pic ?? row.img);
    item.showRedPoint(RED_DOTS[row.panel]?.() ?? false);
    help.visible = !!str;
    help.offAll(this);
    help.onClick(this, (event: { stop(): void }) => {
      event.stop();
      openPanel(P.COMMON_DESCRIPTIONWINDOW, { str, button: help });
    });
    item.offAll(this);
    item.onClick(this, this.press, [row]);
  }

  private press({ panel }: Row): void {
    if (panel !== P.LEGION_TASK_RACE || isRunning()) openPanel(panel as P);
    else prompt(Text.EVENT_CLOSED);
  }
}

const RED_DOTS: Record<number, () => boolean> = {
  [P.LEGION_TASK_RACE]: () => !!currentRace() && LegionData.isTaskRaceShowRedDot(),
  [P.LEGION_LIST_BOSS]: () => LegionBossData.IsShowRedPoint(),
  [P.LEGION_MISSION]: () => LegionData.isMissionShowRedDot(),
  [P.LEGION_ACHIEVEMENT]: () => ManageBasis.TaskLogic.isShowRedDot_Achievement(0),
};

const currentRace = () =>
  TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, LegionData.inst.getLegionTaskRace()?.m_nRaceID ?? 0);

function isRunning(): boolean {
  const { m_nStarTime = 0, m_nEndTime = 0 } = LegionData.inst.getLegionTaskRace() ?? {};
  const now = CharData.time;
  return m_nStarTime <= now && now < m_nEndTime;
}

function raceTime(): string {
  const { m_nStarTime, m_nEndTime } = LegionData.inst.getLegionTaskRace()!;
  const now = CharData.time;
  if (now < m_nStarTime)
    return TemplateReader.getLanguageById2(STARTS_IN_TEXT, ComFunConfig.frameTime(m_nStarTime - now));
  return now < m_nEndTime
    ? TemplateReader.getLanguageById2(ENDS_IN_TEXT, ComFunConfig.frameTime(m_nEndTime - now))
    : '';
}
