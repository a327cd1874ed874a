// Everything that takes part in the game: each feature tells its handlers, panels and scenes.
import '../activity/channel/register';
import '../activity/register';
import '../battle/register';
import '../citywar/register';
import '../court/register';
import '../court/temple/register';
import '../events/cityReset/register';
import '../events/counterattack/register';
import '../events/rankings/register';
import '../events/register';
import '../fieldmap/register';
import '../hero/register';
import '../home/register';
import '../items/bag/register';
import '../items/lord/register';
import '../items/register';
import '../items/smithy/register';
import '../legion/register';
import '../mainui/register';
import '../net/register';
import '../platform/register';
import '../player/register';
import '../pve/register';
import '../pvp/register';
import '../pvp/arenaRegister';
import '../pvp/contestRegister';
import '../pvp/limitArenaRegister';
import '../recruit/register';
import '../shop/register';
import '../social/register';
import '../tasks/register';
import '../ui/widgets/register';
import '../worldmap/register';
import '../worldmap/offices/register';
import './register';

// Not waited for: it imports what this file is about to provide.
if (import.meta.env?.DEV) void import('../devtools/register');
