import { frames } from '../frames';
import { on } from '../handlers';
import { profile } from '../profile';
import { need } from '../Refusal';
import { RIVALS, seenResult } from '../season';
import { teamPower } from './login';

const HONOURED = 10;

/** How the season ended: the servers by strength, and the strongest lords of this one. */
on('ProtoCrossRank_CrossServerResultReq', (_request, { server, now }) => {
  const { season, players } = server;
  need(season && now >= season.end);
  const lords = players
    .map((player) => ({ player, power: teamPower(player) }))
    .sort((a, b) => b.power - a.power || a.player.uid - b.player.uid);
  const strength = lords.reduce((sum, { power }) => sum + power, 0);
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
    gloryList: lords.slice(0, HONOURED).map(({ player, power }, i) => {
      const { name, icon } = profile(player);
      return { rank: i + 1, playerUid: player.uid, name, icon: `${icon}:${frames(player, now).worn}`, value: power };
    }),
  };
});

on('ProtoCrossRank_UpdateResultStateReq', (_request, { server, player }) => {
  if (server.season) seenResult(player).seen = server.season.issue;
});
