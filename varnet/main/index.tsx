import { createRoot } from 'react-dom/client';
import './index.css';

const element = document.getElementById('app-main');
if (element) createRoot(element).render(<p className="main-empty">Pellin</p>);
