// What takes part until somebody has logged in; src/app/features.ts names all.
import '../net/register';
import '../platform/register';
import '../ui/widgets/messagesRegister';
import './register';
