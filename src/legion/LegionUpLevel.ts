import { explain } from '../core/explain';
import { Text } from '../core/texts';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { prompt } from '../core/prompt';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { LegionData, LegionUpgrade } from './LegionData';
import { LegionLogic } from './LegionLogic';
import { drawLevelField, LEVEL_FIELDS } from './levelFields';
import { type LevelMissionRow, drawLevelMission } from './levelMissionRow';

const HELP_TEXT = 9900122;
const NEW_GOODS_SETTING = 915080;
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
    view.getChild('list_task').setRenderer(this, (index: number, item: LevelMissionRow) => {
      drawLevelMission(this.missions[index], item, this);
    });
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
