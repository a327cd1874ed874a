import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { postName } from '../../core/names';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { itemRow } from '../../items/itemRow';
import { LegionLogic } from '../../legion/LegionLogic';
import { LegionNameForm } from '../../legion/legionNames';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { MinisterLogic } from '../MinisterLogic';
import { titleOf } from './posts';
import type { UseBuffParam } from './records';

const USED_TEXT = 110099;
const BUFF_USE = 2;
/** Values of `Item.funid`: items that give a buff to a whole legion, or to a whole server. */
const FOR_LEGION = 113;
const FOR_SERVER = 115;

/** What a buff does, and how long it lasts. `endTime` is in milliseconds. */
function buffText(buff: string, endTime: number): string {
  const timeLeft = ComFunConfig.frameTime(Math.max(endTime / 1000 - CharData.time, 0));
  return ComFunConfig.formate(TemplateReader.getTemplateById(TemplateReader.HBUFF, buff)?.desc ?? '', timeLeft);
}

/** The player's post in his legion, and the legion's name. */
const legionMember = ({ legionUID, legionJob }: UseBuffParam) => ({
  title: postName(legionJob),
  group: LegionLogic.formatLegionName(legionUID, LegionNameForm.TAG_AND_NAME),
});

/** The player's post at court, and the server's name. */
const serverMember = ({ playerUID, serverID }: UseBuffParam) => ({
  title: titleOf(MinisterLogic.inst.getMinisterDataByPlayerUID(playerUID)?.id ?? 0),
  group: ManageBasis.CrossServerLogic.getServiceName(serverID),
});

/** Announces that a player has used an item that gives a buff to a legion or a server. */
export class ComUseBuff extends QF_Window<'Common/win_canonization'> {
  constructor() {
    super('Common/win_canonization');
    this.view.getChild('lod_bg').url = ResConfig.getImg('img_canonization_bg');
  }

  /** Shows who has used the item, with his post in the legion or at court, and what the buff does. */
  override onDisplay(record: UseBuffParam): boolean {
    super.onDisplay(record);
    const { playerName, itemID, itemValue, endTime } = record;
    const item = itemRow(itemID);
    const isForLegion = Number(item?.funid) === FOR_LEGION;
    const isForServer = Number(item?.funid) === FOR_SERVER;
    if (!item || !(isForLegion || isForServer)) return false;
    const wouldDisturbTutorial = SysGameConfig.GUIDE_ONGOING;
    if (wouldDisturbTutorial) return false;
    const { title, group } = isForLegion ? legionMember(record) : serverMember(record);
    const { view } = this;
    view.setPage('c_type', BUFF_USE);
    view.getChild('text_name').text = item.name;
    view.getChild('text_des').text = TemplateReader.getLanguageById2(
      USED_TEXT,
      title ?? '',
      playerName,
      `${item.name} x${itemValue}`,
      buffText(item.data, endTime),
    );
    view.getChild('text_legion').text = group;
    return true;
  }
}
