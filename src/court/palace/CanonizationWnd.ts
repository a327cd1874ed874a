import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { LegionNameForm } from '../../legion/legionNames';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { MinisterData } from '../MinisterData';
import { MinisterLogic } from '../MinisterLogic';
import { KING } from '../powerRules';

/** Number of the window's layout with the list of posts, in the UI controller "c_type". */
const LIST_OF_POSTS_PAGE = 1;
const KING_NAMED_TEXT = 601685;
const KING_WITH_POWER_TEXT = 601741;
const NAMED_TEXT = 601752;
const NAMED_WITH_POWER_TEXT = 601740;
const POWERS = FunctionManageIdx.PALACE_MINISTER_INFORATION;

/** Announces the new holders of posts at court since the player last visited the palace. */
export class CanonizationWnd extends QF_Window<'Common/win_canonization'> {
  private posts: MinisterData[] = [];

  constructor() {
    super('Common/win_canonization');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
    view
      .getChild('lis_miniser')
      .setRenderer(this, (index: number, row: UiOf<'Common/win_canonization.lis_miniser_item'>) => {
        row.getChild('text_minister').text = lineOf(this.posts[index]);
      });
    view.getChild('btn_go').onClick(this, () => {
      openPanel(PanelManageIdx.PALACE_MINSTER_INFORMATION);
      this.closeInterface();
    });
  }

  /** Lists the new holders of posts, below the name of the king's legion. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    view.getChild('text_legion').text = LegionLogic.formatLegionName(
      LegionData.getKingUID(),
      LegionNameForm.TAG_AND_NAME,
    );
    view.setPage('c_type', LIST_OF_POSTS_PAGE);
    // Shows the button that leads to the powers of the court.
    view.setPage('c_open', FunctionManage.inst.IsOpen(POWERS));
    this.posts = MinisterLogic.inst.takeNewHolders();
    GameEventManager.event(GameEventType.SHOW_OFFICIAL_CHANGE);
    view.getChild('lis_miniser').numItems = this.posts.length;
    return true;
  }
}

/**
 * Text of an appointment. The power of the post is named only if both the player and the new holder have unlocked
 * powers.
 */
function lineOf({ id, playerName: holder, playerLevel }: MinisterData): string {
  const { name: power = '', desc: title = '' } = TemplateReader.getTemplateById(TemplateReader.MINISTER, id) ?? {};
  const { inst } = FunctionManage;
  const namesPower = inst.IsOpen(POWERS) && playerLevel >= inst.getOpenLV(POWERS);
  const text = TemplateReader.getLanguageById2;
  if (id === KING) return namesPower ? text(KING_WITH_POWER_TEXT, holder, power) : text(KING_NAMED_TEXT, holder);
  const king = MinisterLogic.inst.getMinisterDataByMinisterID(KING)?.playerName ?? '';
  return namesPower ? text(NAMED_WITH_POWER_TEXT, king, holder, title, power) : text(NAMED_TEXT, king, holder, title);
}
