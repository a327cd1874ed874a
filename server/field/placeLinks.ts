import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { cellOfText } from '../../src/fieldmap/grid';
import { need } from '../core/Refusal';
import { isOpen } from '../player/functions';
import { onInvitation } from '../social/chatRequests';
import { watchedMap } from './fieldWatchers';
import { TREASURE, canStand } from './land';
import { type Site, SiteKind, siteAt, siteKindOf, siteRow } from './sites';
import { mapIndex } from './warState';
import { warThing } from './warThings';

// Chat messages that link to a place on a field map. The client sends the place as "x,y", on a map of the king war as
// "x,y,map". The message contains its name from the server's own data.

/** Rows of `CHAT_LINK`: a link to any place, and one that calls others to hunt a monster. */
const PLACE_LINE = 2;
const HUNT_LINE = 11;

/** Returns the text of a chat message with a link to a place, such as "[12,34] Farm Lv.3". */
for (const line of [PLACE_LINE, HUNT_LINE])
  onInvitation(line, ({ server, player }, value) => {
    const cell = cellOfText(value, ',');
    const place = `${cell.x},${cell.y}`;
    need(isOpen(player, FunctionManageIdx.RMAP), Text.NOT_OPEN);
    const map = watchedMap(player);
    const isOnWarMap = map !== TREASURE && value === `${place},${mapIndex(server, map)}`;
    if (isOnWarMap) {
      need(canStand(cell, map), Text.NO_TARGET);
      return [`[${place}] ${warThing(server, cell, map)?.name ?? ''}`.trim()];
    }
    need(value === place && canStand(cell), Text.NO_TARGET);
    const site = siteAt(server, cell);
    const isMonster = !!site && siteKindOf(site) === SiteKind.MONSTER;
    need(line === PLACE_LINE || isMonster, Text.NO_TARGET);
    return [site ? `[${value}] ${siteName(site)}` : `[${value}]`];
  });

function siteName(site: Site): string {
  const { name, lv } = siteRow(site);
  return site.quarry ? `${site.quarry.name} Lv.${site.quarry.level}` : `${name} Lv.${lv}`;
}
