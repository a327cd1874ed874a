/*
 * Answers requests for the outcome of a finished season and notes which season's result a player
 * has seen. The outcome is computed from the standings at the moment of the request, so nothing
 * about it is stored here. The two handlers share only `server.season`.
 */
import { frames } from '../frames';
import { on } from '../handlers';
import { profile } from '../profile';
import { need } from '../Refusal';
import { RIVALS, seenResult } from '../season';
import { POWER } from '../Standings';

const HONOURED = 10;
/** So many lords make a server strong. */
const STRENGTH_OF = 100;

/** How the season ended: the servers by strength, and the strongest lords of this one. */
on('ProtoCrossRank_CrossServerResultReq', (_request, { server, now }) => {
  const { season, standings } = server;
  need(season && now >= season.end);
  const lords = standings.top(POWER, STRENGTH_OF);
  // A rival's `strength` is a factor of this sum: if the lords add up to 2000 and the factor is
  // 1.2, the rival's value is 2400.
  const strength = lords.reduce((sum, { score: [power] }) => sum + power, 0);
  return {
    issue: season.issue,
    fourRank: Object.entries(RIVALS)
      .sort(([, a], [, b]) => b.strength - a.strength)
      .map(([id, rival], i) => ({
        rank: i + 1,
        playerUid: id,
        icon: rival.flag,
        value: Math.round(strength * rival.strength),
      })),
    gloryList: lords.slice(0, HONOURED).map(({ uid, score: [power] }, i) => {
      const lord = server.playerByUid(uid)!;
      const { name, icon } = profile(lord);
      return { rank: i + 1, playerUid: uid, name, icon: `${icon}:${frames(lord, now).worn}`, value: power };
    }),
  };
});

on('ProtoCrossRank_UpdateResultStateReq', (_request, { server, player }) => {
  if (server.season) seenResult(player).seen = server.season.issue;
});
