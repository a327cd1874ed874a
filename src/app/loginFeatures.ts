// Registers the features that are needed before the login. src/app/features.ts registers the features of the whole
// game.
import '../net/register';
import '../platform/register';
import '../ui/widgets/messagesRegister';
import './register';
