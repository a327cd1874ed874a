import { timer } from '../engine/Timers';
import { GameDataConfig } from './GameDataConfig';
import { ManageBasis } from './ManageBasis';
import { isAtHomeOrMap, isAtRest, mayInterrupt } from './mayInterrupt';
import { SceneType } from './SceneType';

/** Cities that fall before the player's eyes come before everything else. */
const isFree = () => isAtRest() && !GameDataConfig.IS_RESET_SERVETMISSION;
const isFreeForNews = () => isAtHomeOrMap() && isFree();

/** What opens by itself, and when it may: it covers, or ends, what the player writes, decides or watches. */
const MAY_OPEN = {
  /** It belongs to what he is looking at: only lessons, battles and ways between scenes hold it back. */
  urgent: mayInterrupt,
  /** Something that he began is over, or he is called away: once he only looks, wherever he is. */
  result: isFree,
  /** Something is new: it can wait until he is at home or on the world map. */
  news: isFreeForNews,
  /** Something that he may like: as news, but not many in a row. */
  offer: () => isFreeForNews() && ManageBasis.PopPanelLogic.admitsAnother(),
};
type Kind = keyof typeof MAY_OPEN;

const LOOK_AGAIN = 1000;

/** Opens it if now is a good moment. `open` answers false where nothing opens after all. */
export function openIfFree(kind: Kind, open: () => unknown): boolean {
  if (!MAY_OPEN[kind]() || open() === false) return false;
  if (kind === 'offer') ManageBasis.PopPanelLogic.countUnasked();
  return true;
}

/** Opens it at the next good moment, if one comes before the player leaves. */
export function openWhenFree(kind: Kind, open: () => unknown): void {
  if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) return;
  if (MAY_OPEN[kind]()) openIfFree(kind, open);
  else timer.once(LOOK_AGAIN, open, openWhenFree, [kind, open]);
}
