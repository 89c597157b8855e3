/*
 * Registers an empty list of pages, then draws the app into the root element, if present.
 */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { App, registerPages } from './shell';
import './styles.css';

registerPages([]);

const root = document.getElementById('root');
if (root) {
  createRoot(root).render(
    <StrictMode>
      <App />
    </StrictMode>,
  );
}
