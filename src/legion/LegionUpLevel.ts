import { CITY_MISSIONS, COUNTED_CITY_MISSIONS, LevelMission } from './rules';
import { explain } from '../core/explain';
import { cityName } from '../core/names';
import { Text } from '../core/texts';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { drawLevelField, LEVEL_FIELDS } from './levelFields';

const HELP_TEXT = 9900122;
const IN_BRACKETS_TEXT = 601820;
const NEW_GOODS_SETTING = 915080;
const AMOUNT_MISSIONS: readonly number[] = [LevelMission.POWER, 1022];

/** Values for the placeholders in the title of a mission. */
function missionValues({ missiontype, param }: Pick<TableRows['FACTION_TASK'], 'missiontype' | 'param'>) {
  const [first, second = ''] = param.split(',');
  const positive = (value: number) => (value > 0 ? [value] : []);
  if (AMOUNT_MISSIONS.includes(missiontype)) return [];
  if (CITY_MISSIONS.includes(missiontype)) return [cityName(first)];
  if (COUNTED_CITY_MISSIONS.includes(missiontype)) return [cityName(second), ...positive(Number(first))];
  if (missiontype === LevelMission.HOLD_CITIES) return [first, ...positive(Number(second.split(':')[0]) % 10)];
  return [first, ...positive(Number(second))];
}

/** Benefits of the next legion level, and the missions for it. */
export class LegionUpLevel extends QF_Window<'Legion/LegionLevelup'> {
  constructor() {
    super('Legion/LegionLevelup');
    const { view } = this;
    view.getChild('btn_help').onClick(this, () => explain(HELP_TEXT, view.getChild('btn_help')));
    view.getChild('btn_up').onClick(this, () => {
      if (LegionData.inst.factionJudge('upgrade')) LegionLogic.sendFactionUpLv();
      else prompt(Text.POST_FORBIDS);
    });
    view
      .getChild('lst_levelup')
      .setRenderer(this, (index: number, item: UiOf<'Legion/level_field'>) =>
        drawLevelField(index, item, LegionData.inst.levelRow, LegionData.inst.nextLevel),
      );
    view.getChild('list_task').setRenderer(this, this.drawMission);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    LegionLogic.sendGetFactionLvMission();
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoFaction_FactionGetLvMissionReq, this, this.update);
    // Requests the missions again when the legion changes: events that bring the legion experience can also complete
    // missions.
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, LegionLogic.sendGetFactionLvMission);
    return true;
  }

  /** The missions for the next level, each with its table row. Missions without a row are left out. */
  private get missions() {
    return (LegionData.inst.m_aryLegionMissionGetLv ?? []).flatMap((mission) => {
      const row = TemplateReader.getTemplateById(TemplateReader.FACTION_TASK, mission.id);
      return row ? [{ ...mission, row }] : [];
    });
  }

  update(): void {
    const { view } = this;
    const { nextLevel, m_nExp, m_nLevel } = LegionData.inst;
    const bar = view.getChild('bar_progress');
    bar.max = nextLevel?.exp ?? (m_nExp || 1);
    bar.value = m_nExp;
    bar.text = `${m_nExp}/${nextLevel?.exp ?? '-'}`;
    view.getChild('lst_levelup').numItems = LEVEL_FIELDS.length;
    view.getChild('list_task').numItems = this.missions.length;
    view.getChild('btn_up').enabled = LegionData.isLegionUpExpMullDot() === LegionUpgrade.READY;
    view.getChild('btn_up').showRedPoint(LegionData.isLegionUpRedDot());
    view.setPage('c_max', (nextLevel ? 0 : 1) + (hasNewGoods(m_nLevel + 1) ? 0 : 2));
  }

  private drawMission(index: number, item: UiOf<'Legion/LegionLevelup.list_task_item'>): void {
    const { row, reachNum, state } = this.missions[index];
    const isAmount = AMOUNT_MISSIONS.includes(row.missiontype);
    item.setPage('c_state', state > 0);
    item.getChild('text_title').text = ComFunConfig.formate2(row.desc, missionValues(row));
    item.getChild('text_num').text = isAmount
      ? `(${ComFunConfig.frameAbridgeCurrAndNeed4(reachNum, Number(splitList(row.param)[0]))})`
      : TemplateReader.getLanguageById2(IN_BRACKETS_TEXT, ComFunConfig.frameColorCurrAndNeed2(reachNum, row.times));
    const goButton = item.getChild('btn_go');
    goButton.visible = state <= 0 && !!row.pl_id;
    goButton.offAll(this);
    goButton.onClick(this, () => {
      if (row.funid > 0 && !FunctionManage.inst.IsOpenEx(`fun:${row.funid}`, true)) return;
      ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
    });
  }
}

/** Whether a shop of the legion offers more goods at this level. */
function hasNewGoods(level: number): boolean {
  return splitList(TemplateReader.getGameConfig(NEW_GOODS_SETTING)).some((entry) => {
    const type = Number(entry.split(':')[1]);
    return TemplateReader.getTemplateArray(TemplateReader.SHOP).some(
      (row) => row.type === type && row.factionLv === level,
    );
  });
}
