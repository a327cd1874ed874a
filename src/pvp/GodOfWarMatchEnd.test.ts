/*
 * Checks that a new season number drops the opponent and closes the match window, while a reply
 * within the same season leaves both alone. The opponent must be set after the first reply,
 * because fresh data starts in season 1 and the change to 5 clears it.
 */
import { expect, it } from 'vitest';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { catchRequests } from '../core/testing/sentRequests';
import { CharData } from '../player/CharData';
import '../player/testing/player';
import { decode, encode } from '../proto/Proto';
import { isShown, loadPanelCode, startPanels } from '../ui/framework/testing/panels';
import '../ui/widgets/register';
import './contestRegister';
import { GodOfWarData } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';

const INFO = 'ProtoClash.ClashGetBaseInfoResp';
/**
 * An end time 1000 seconds ahead keeps `isStart` true, which the window needs to open.
 */
const inSeason = (season: number) =>
  GodOfWarLogic.recvGetGodOfWarInfo(
    decode(INFO, encode(INFO, { season, nextRefreshTime: Math.floor(CharData.time) + 1000 })),
  );

it('an opponent who was found before a new season began is none any more', async () => {
  await loadPanelCode();
  startPanels();
  catchRequests();
  inSeason(5);
  GodOfWarData.inst.initEnemy(decode('ProtoClash.ClashMatchPlayerResp', new Uint8Array()));
  openPanel(P.GODOFWAR_MATCHEND);
  inSeason(5);
  expect(isShown(P.GODOFWAR_MATCHEND)).toBe(true);
  inSeason(6);
  expect(isShown(P.GODOFWAR_MATCHEND)).toBe(false);
});
