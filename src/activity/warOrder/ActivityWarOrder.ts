import type { ComPublicData } from '../../core/ComPublicData';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { getData, getDataByDefineID } from '../heldActivities';
import { WarOrderBoard, WarOrderPart } from './WarOrderBoard';

const PARTS = [WarOrderPart.LEVELS, WarOrderPart.SHOP, WarOrderPart.OFFERS];
/** Key in the table `DropFrom` of the link to the daily tasks, which the button for missions opens. */
const MISSIONS = 10052;

/**
 * Window of a war order (levels with free and paid rewards). The war order `TASKS_ORDER` has no window, but a page in
 * the task window.
 */
export class ActivityWarOrder extends ActivityWindow<'WarOrder/CrossWarOrder'> {
  static readonly ITEMID = 20114;
  private readonly board: WarOrderBoard;

  constructor() {
    super('WarOrder/CrossWarOrder');
    this.board = new WarOrderBoard(this.view.getChild('com_board'), this.binding, () => {
      const [source] = TemplateReader.getDropFromById(MISSIONS) ?? [];
      if (source) ManageBasis.PanelManage.Jump(source.pl_id, source.pl_param, this);
    });
  }

  /** `record.tab` is an activity id, or an id in the table `ActivityDefine`. `record.param` is an index of `PARTS`. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.board.reset(PARTS[Number(record?.param) || 0] ?? WarOrderPart.LEVELS);
    const tab = Number(record?.tab);
    const isDefineId = tab > 0 && !getData(tab);
    if (record && isDefineId) record.tab = getDataByDefineID(tab)?.activityId ?? 0;
    return super.onDisplay(record);
  }

  refresh(activity: ActivityInfo): void {
    this.m_strTitle!.text = activity.temActivityDefine.name;
    this.board.refresh(activity);
  }

  override tick(activity: ActivityInfo): void {
    this.board.tick(activity);
  }
}
