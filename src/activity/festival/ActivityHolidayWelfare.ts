import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { WorldBossData } from '../../events/WorldBossData';
import type { ActivityInfo } from '../ActivityInfo';
import { WAITING } from '../ActivityItemInfo';
import { ActivityPage } from '../ActivityPage';
import { type ActivityRow, firstRows } from '../activityRows';
import { rowStates } from '../rowStates';

const THESE_GIVE_TEXT = 110154;
const TAP_TO_GO_TEXT = 110155;
const WORLD_BOSS = 1;

/** Tasks that bring the coins of the festival, with buttons that lead to them. */
export class ActivityHolidayWelfare extends ActivityPage<'Holiday/Com_bg'> {
  constructor() {
    super('Holiday/Com_bg');
  }

  refresh(activity: ActivityInfo): void {
    const { view } = this;
    const tasks = rowStates(activity)
      .filter(({ id }) => activity.mapItem.has(id))
      .sort((a, b) => a.status - b.status || (String(a.id) < String(b.id) ? -1 : 1));
    const [, coin] = (splitList(firstRows(activity)[0]?.top)[0] ?? '').split(':');
    view.getChild('img_bg').url = ResConfig.getUItemIconUrl(coin);
    view.getChild('text_desc1').text = TemplateReader.getLanguageById(
      activity.temActivityDefine.param2 || THESE_GIVE_TEXT,
    );
    view.getChild('text_desc2').text = TemplateReader.getLanguageById(TAP_TO_GO_TEXT);
    const list = view.getChild('lst_mission');
    list.setRenderer(this, (index: number, item: UiOf<'Holiday/Com_bg.lst_mission_item'>) => {
      const { id, row, status, count, goal } = tasks[index];
      const color = count < goal ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
      item.name = `task_${id}`;
      item.setPage('c_finish', status === WAITING ? 0 : 1);
      item.getChild('text_desc').text = ComFunConfig.formate(
        String(row.desc),
        ComFunConfig.frameColor(count, color),
        goal,
      );
      const button = item.getChild('btn_move');
      button.offAll(this);
      button.onClick(this, () => goTo(row));
    });
    list.numItems = tasks.length;
  }
}

function goTo({ fun, type, pl_id, pl_param }: ActivityRow): void {
  if (!FunctionManage.inst.IsOpenEx(String(fun), true)) return;
  if (Number(type) === WORLD_BOSS && WorldBossData.inst.worldBossOpenId !== WorldBossData.WMAPBoss) {
    prompt(Text.BOSS_AWAY);
    return;
  }
  const { PanelManage } = ManageBasis;
  PanelManage.Jump(String(pl_id), String(pl_param), PanelManage.getPanelById(PanelManageIdx.ACTIVITY_HOLIDAY));
}
