// Everything that takes part in the game: each feature tells its handlers, panels and scenes.
import '../activity/channel/register';
import '../activity/register';
import '../battle/register';
import '../citywar/register';
import '../hero/register';
import '../home/register';
import '../items/register';
import '../mainui/register';
import '../net/register';
import '../platform/register';
import '../player/register';
import '../pvp/register';
import '../shop/register';
import '../tasks/register';
import '../ui/widgets/register';
import '../worldmap/register';
import './register';
