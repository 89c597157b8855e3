import { login } from './login';
import { projects } from './projects';
import type { MakeService } from './service';
import { tickets } from './tickets';
import type { World } from './world';

/** Every outside service that the practice platform stands in for. A new one is its own file and a line here. */
const SERVICES: readonly MakeService[] = [login, projects, tickets];

export const makeServices = (world: World) => SERVICES.map((make) => make(world));
