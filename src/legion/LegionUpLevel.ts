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
/** Missions to reach a large amount, which is shown in short form. */
const AMOUNT_MISSIONS: readonly number[] = [LevelMission.POWER, 1022];

/** Pages of the controller `c_max`. */
enum LevelPage {
  NEXT_LEVEL_WITH_NEW_GOODS,
  HIGHEST_LEVEL_WITH_NEW_GOODS,
  NEXT_LEVEL,
  HIGHEST_LEVEL,
}

/**
 * What the next legion level brings, and the missions for it, for example "Have 5 members". A button raises the level
 * when the legion has enough experience and has done all missions.
 */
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

  /** Shows the known missions and requests their current state. */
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

  /** Shows the legion's experience for the next level, what that level brings, and its missions. */
  update(): void {
    const { view } = this;
    const { nextLevel, m_nExp } = LegionData.inst;
    const bar = view.getChild('bar_progress');
    // At the highest level the bar is full.
    bar.max = nextLevel?.exp ?? (m_nExp || 1);
    bar.value = m_nExp;
    bar.text = `${m_nExp}/${nextLevel?.exp ?? '-'}`;

    view.getChild('lst_levelup').numItems = LEVEL_FIELDS.length;
    view.getChild('list_task').numItems = this.missions.length;
    view.getChild('btn_up').enabled = LegionData.isLegionUpExpMullDot() === LegionUpgrade.READY;
    view.getChild('btn_up').showRedPoint(LegionData.isLegionUpRedDot());
    view.setPage('c_max', levelPage());
  }

  /** Draws a mission with its progress. An open one has a button that leads to the place where it can be done. */
  private drawMission(index: number, item: UiOf<'Legion/LegionLevelup.list_task_item'>): void {
    const { row, reachNum: progress, state } = this.missions[index];
    const isDone = state > 0;
    const isAmount = AMOUNT_MISSIONS.includes(row.missiontype);
    item.setPage('c_state', isDone);
    item.getChild('text_title').text = ComFunConfig.formate2(row.desc, missionValues(row));
    // The goal of a mission is an amount in `param`, or a number of times in `times`.
    item.getChild('text_num').text = isAmount
      ? `(${ComFunConfig.frameAbridgeCurrAndNeed4(progress, Number(splitList(row.param)[0]))})`
      : TemplateReader.getLanguageById2(IN_BRACKETS_TEXT, ComFunConfig.frameColorCurrAndNeed2(progress, row.times));

    const goButton = item.getChild('btn_go');
    goButton.visible = !isDone && !!row.pl_id;
    goButton.offAll(this);
    goButton.onClick(this, () => this.goToMission(row));
  }

  private goToMission({ funid, pl_id, pl_param }: TableRows['FACTION_TASK']): void {
    const showReason = true;
    const isLocked = funid > 0 && !FunctionManage.inst.IsOpenEx(`fun:${funid}`, showReason);
    if (!isLocked) ManageBasis.PanelManage.Jump(pl_id, pl_param, this);
  }
}

/** Values that are not positive mean "any" and have no place in the title. */
const ifPositive = (value: number) => (value > 0 ? [value] : []);

/** Values for the placeholders in the title of a mission, for example the count and the level of cities to hold. */
function missionValues({ missiontype: missionType, param }: Pick<TableRows['FACTION_TASK'], 'missiontype' | 'param'>) {
  if (AMOUNT_MISSIONS.includes(missionType)) return [];
  if (CITY_MISSIONS.includes(missionType)) {
    const [city] = param.split(',');
    return [cityName(city)];
  }
  // `goal` is a city, a list of types of cities, or a level.
  const [count, goal = ''] = param.split(',');
  if (COUNTED_CITY_MISSIONS.includes(missionType)) return [cityName(goal), ...ifPositive(Number(count))];
  if (missionType === LevelMission.HOLD_CITIES) return [count, ...ifPositive(levelOfCities(goal))];
  return [count, ...ifPositive(Number(goal))];
}

/** The level of the cities with these types, such as "13:23". Players know the last digit of a city's type as its level. */
function levelOfCities(cityTypes: string): number {
  const [firstCityType] = cityTypes.split(':');
  return Number(firstCityType) % 10;
}

/** What the window says about the next level: whether there is one, and whether it brings new goods. */
function levelPage(): LevelPage {
  const { nextLevel, m_nLevel } = LegionData.inst;
  const bringsNewGoods = hasNewGoods(m_nLevel + 1);
  if (nextLevel) return bringsNewGoods ? LevelPage.NEXT_LEVEL_WITH_NEW_GOODS : LevelPage.NEXT_LEVEL;
  return bringsNewGoods ? LevelPage.HIGHEST_LEVEL_WITH_NEW_GOODS : LevelPage.HIGHEST_LEVEL;
}

/** Whether a shop of the legion offers more goods at this level. */
function hasNewGoods(level: number): boolean {
  const goods = TemplateReader.getTemplateArray(TemplateReader.SHOP);
  // "function:shop type,…"
  return splitList(TemplateReader.getGameConfig(NEW_GOODS_SETTING)).some((shop) => {
    const shopType = Number(shop.split(':')[1]);
    return goods.some(({ type, factionLv }) => type === shopType && factionLv === level);
  });
}
