import { DynastyLogic } from '../court/DynastyLogic';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FourServerWarLogic } from '../pvp/season/FourServerWarLogic';
import { ChatTypeInterface as Channel } from './ChatTypeInterface';

/**
 * Chat channel of the contest in the scene `HEGEMONY`. Depends on whether a season (a contest between several servers)
 * or the war of four servers is running, and otherwise on the player's group. A player without a group gets the
 * spectators' channel.
 */
export function contestChannel(): Channel {
  const isSeason = CrossServerLogic.inst.isCrossService();
  // A season has no groups: all its players share the channel that is otherwise that of the first group.
  if (isSeason) return Channel.CHAT_TYPE_DYNASTY_A;
  const fourServerWar = FourServerWarLogic.inst;
  const now = CharData.time;
  const isFourServerWar =
    fourServerWar.isOpen() && fourServerWar.getStarTime() <= now && now <= fourServerWar.getEndTime();
  if (isFourServerWar) return Channel.CHAT_TYPE_WDTX;
  const isSpectator = !DynastyLogic.inst.getOwnData();
  if (isSpectator) return Channel.CHAT_TYPE_ACTIVITY_WATCH;
  const isInFirstGroup = DynastyLogic.inst.m_data.getGroupIdx() === 0;
  return isInFirstGroup ? Channel.CHAT_TYPE_DYNASTY_A : Channel.CHAT_TYPE_DYNASTY_B;
}
