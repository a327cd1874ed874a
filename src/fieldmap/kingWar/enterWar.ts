import { Text } from '../../core/texts';
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Requests } from '../../core/Requests';
import { SceneType } from '../../core/SceneType';
import { showMap } from '../../core/showMap';
import { TimeUtil } from '../../core/TimeUtil';
import { num } from '../../core/num';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { Proto, type Reply } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { Phase, phaseAt } from './phase';

const OPENING_TIME = Proto.API.ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq;
type OpeningTime = Pick<Reply<'ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq'>, 'showTime'>;
const OPENS_IN_TEXT = Text.OPENS_IN;
const listener = {};

/** Enters the map of the king war if it is open. Otherwise tells the player when it opens. */
export function enterWar(): void {
  // In a season (a contest of four servers), servers fight instead of legions.
  const isSeason = CrossServerLogic.inst.isCrossService();
  if (!isSeason && !LegionData.isHaveLegion()) {
    openPanel(PanelManageIdx.LEGION_JOIN);
    return;
  }
  // Removes the listener of an earlier tap, so that two quick taps do not enter the map twice.
  GameEventManager.offAllCaller(listener);
  GameEventManager.onMsg(OPENING_TIME, listener, ({ showTime }: OpeningTime) => {
    GameEventManager.offAllCaller(listener);
    enterIfOpen(num(showTime));
  });
  Requests.send(OPENING_TIME);
}

/** `opening`: server time in seconds at which the map opens, before the battle begins. */
function enterIfOpen(opening: number): void {
  const isOpen = opening <= CharData.time && phaseAt(CharData.time, opening).phase !== Phase.OVER;
  if (isOpen) showMap(SceneType.HEGEMONY);
  else prompt(OPENS_IN_TEXT, TimeUtil.numberToTime1(Math.max(0, opening - CharData.time)));
}
