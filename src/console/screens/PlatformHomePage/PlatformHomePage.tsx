import { Navigate, useLocation } from 'react-router';

/** The console once had a home of its own: links to it lead on. */
export default function PlatformHomePage() {
  const { search, hash } = useLocation();
  return <Navigate to={{ pathname: '/admin/data-dashboard', search, hash }} replace />;
}
